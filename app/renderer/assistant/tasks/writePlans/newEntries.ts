import { roundMoney } from "../../../core/basics/numbers";
import { isA, type Piece, textOf } from "../../../core/reading/pieces";
import { moneyLeft } from "../../answers/intents/bookkeeping";
import { asksOutright, moneyWayOf, onlyNamed } from "../../answers/intents/moneyWay";
import { findAmount, pricesIn, tellsAmount } from "../../answers/intents/spendingText";
import {
  type Args,
  accountsIn,
  asNew,
  type Clause,
  isDeed,
  isPause,
  PAID_OFF,
  partsOf,
  pastOf,
  tellFields,
} from "../../answers/records/readRecord";
import { findWriteTool } from "../../answers/records/writeTools";
import { findBills, nameOf } from "./bookedExpenses";
import type { Wish } from "./readWish";
import { type PlanRecords, planWords } from "./recordNames";

// Money that a sentence tells of and nobody has booked yet. It never changes what is booked: whoever means that says so.

const ENTRIES = { spent: "expense", earned: "income" } as const;

const isSum = isA("money", "number", "count");
const isMatter = (piece: Piece) =>
  isA("unknown", "category", "goods", "colleague")(piece) ||
  (isDeed(piece, "buy", "earn") && !/[花卖]/.test(piece.text));

/** 停车10 过路费15, 现金买水25微信买笔12: a blank or an account parts two sums where no pause does. */
const withPauses = (pieces: readonly Piece[]): Piece[] =>
  pieces.flatMap((piece, place): Piece[] => {
    const [before, last] = [pieces[place - 2], pieces[place - 1]];
    if (piece.kind === "blank" && last?.kind === "number" && before?.kind !== "blank")
      return [{ ...piece, kind: "link", link: "next" }];
    const isNext =
      accountsIn([piece]).length > 0 && last && isSum(last) && partsOf(pieces.slice(place))[0]?.some(isSum);
    return isNext ? [{ kind: "link", link: "next", text: "", at: piece.at }, piece] : [piece];
  });

/** 墨盒180，微信付了100，现金付了80: one part for each account that has paid its share. */
function sharesOf(pieces: readonly Piece[]): (readonly Piece[])[] {
  const [whole = [], ...shares] = partsOf(pieces).filter((part) => findAmount(part) !== null);
  const sum = roundMoney(shares.reduce((all, share) => all + (findAmount(share) ?? 0), 0));
  const areShares = shares.length > 1 && accountsIn(shares.flat()).length === shares.length;
  if (!areShares || sum !== findAmount(whole)) return [];
  const isOf = (share: readonly Piece[]) => (piece: Piece) =>
    whole.includes(piece) ? !isSum(piece) : !shares.some((other) => other !== share && other.includes(piece));
  return shares.map((share) => pieces.filter(isOf(share)));
}

/** 买水20，另外 leads on to the next one. */
const withoutJoint = (pieces: readonly Piece[]) =>
  pieces.slice(0, pieces.map((piece) => !isPause(piece) && piece.kind !== "blank").lastIndexOf(true) + 1);

/** 电费付了620，给供电局: who was paid for what was told before. */
const IS_PAYEE = /^[,，也都是付交转打]*给(?!.*(?:\d|[买修换订]))/;

/** 打车30，停车费10，都记上: one part for each sum. What is said behind the last one is about all of them. */
function partsBySum(pieces: readonly Piece[]): (readonly Piece[])[] {
  const isOne = findAmount(pieces) !== null;
  const starts: number[] = [0];
  for (const [first] of partsOf(pieces)) {
    const [start = 0, at] = [starts.at(-1), first ? pieces.indexOf(first) : 0];
    const [next = []] = partsOf(pieces.slice(at));
    const isBegun =
      !IS_PAYEE.test(textOf(next)) &&
      next.some(isMatter) &&
      findAmount(next.filter((piece) => !isMatter(piece))) === null;
    // 买了胶水，十二块，又买了订书钉，八块
    const isNext = findAmount(next) !== null || (isBegun && findAmount(pieces.slice(at)) !== null);
    if (findAmount(pieces.slice(start, at)) !== null && isNext) starts.push(at);
  }
  const parts = starts.map((start, place) => pieces.slice(start, starts[place + 1]));
  return isOne || !parts.every((part) => part.some(isMatter)) ? [pieces] : parts;
}

/** 没付的那笔电费今天付了 tells how the bill was. */
const WAS_OPEN = /(?:挂着|挂账|欠着?|[没未]有?[付交给结])[^,，]*?的/;

/** 水电费今天交掉了 and 还李记纸行360 pay what was booked as owed, and are no second expense; 又付了360 is one. */
function paidBill({ pieces }: Clause, { expenses }: PlanRecords): Wish[] {
  const tool = findWriteTool("expense", "update");
  const { account, settled } = tellFields({ pieces, typed: textOf }, tool).args;
  const said = textOf(pieces);
  const text = said.replace(WAS_OPEN, "");
  const isPaid = PAID_OFF.test(text) || (findAmount(pieces) !== null && /[付还交缴结转]/.test(text));
  const isOpen = settled === false && (text === said || !/[付还交缴结转][清掉]?了/.test(text));
  const [bill, other] = isPaid && !isOpen && !/[又再买]/.test(text) ? findBills(pieces, expenses) : [];
  if (!bill) return [];
  const args = { ...(!other && { target: nameOf(bill) }), settled: true, ...(account && { account }) };
  return [{ tool, args, left: [] }];
}

/** 老陈的60给了 may be his money as well, where the shop owes him none. */
const owesThem = ({ pieces }: Clause, { expenses }: PlanRecords) =>
  !pieces.some(isA("customer")) &&
  findBills(pieces, expenses).some(({ payee }) => payee !== "" && /^[的那]/.test(textOf(pieces).split(payee)[1] ?? ""));

export function newEntries(clause: Clause, records: PlanRecords): Wish[] {
  // 昨天的电费是65不是56 corrects what is booked.
  const way = pastOf(clause.pieces).size > 0 ? undefined : moneyWayOf(clause.pieces, planWords(records));
  // 李记纸行那笔欠款结清了 tells no sum.
  const isOpen =
    !way && !asksOutright(clause.pieces, planWords(records)) && !clause.pieces.some((piece) => isDeed(piece, "change"));
  const bill = way === "spent" || isOpen || owesThem(clause, records) ? paidBill(clause, records) : [];
  if (bill.length > 0 || (way !== "spent" && way !== "earned")) return bill;
  // 恒丰纸业的货款结清了 pays for purchases.
  if (PAID_OFF.test(textOf(clause.pieces)) && clause.pieces.some(isA("supplier")) && !tellsAmount(clause.pieces))
    return [];
  // 换了个新硒鼓一百六，旧的卖了十块: one went out and one came in.
  const toolOf = (pieces: readonly Piece[]) => {
    const own = moneyWayOf(pieces, planWords(records));
    return findWriteTool(ENTRIES[own === "spent" || own === "earned" ? own : way], "create");
  };
  const said = asNew({ ...clause, pieces: withPauses(clause.pieces) });
  const tell = (pieces: readonly Piece[], tool = toolOf(said.pieces)) => tellFields({ ...said, pieces }, tool).args;
  const lastSum = said.pieces.map(isSum).lastIndexOf(true);
  const behind = said.pieces.slice(lastSum + 1);
  const { category: sort = "其他" } = tell(behind);
  const shares = sharesOf(said.pieces);
  const parts = shares.length > 0 ? shares : partsBySum(said.pieces);
  const paid = new Set(said.pieces.filter(isA("colleague")).flatMap(({ meant }) => (meant.length === 1 ? meant : [])));
  // 小李、王芳每人发200
  const isGiven = way === "spent" && /[发补支]/.test(textOf(said.pieces));
  const areEach = isGiven && parts.length === 1 && paid.size > 1 && pricesIn(said.pieces).length > 0;
  const {
    amount: _,
    category: _category,
    payee: _payee,
    payer: _payer,
    account: _account,
    settled,
    ...common
  } = tell(said.pieces);
  // 打车30，停车费10，都微信付的; but of 电费200付了，房租3000还没付 only the rent is owed.
  const { account: ofAll, settled: areSettled = parts.length > 1 ? undefined : settled } = tell(
    partsOf(behind).slice(1).flat(),
  );
  if (areSettled !== undefined) common.settled = areSettled;
  let before: Args = {};
  let leading: Args["account"] | undefined;
  return parts.flatMap((pieces) => {
    const tool = toolOf(pieces);
    const own = tell(pieces, tool);
    // 发工资，小李3900，小张3600: the same for another one.
    const { category } = before;
    const name = own.category === undefined && category !== undefined && onlyNamed(partsOf(pieces)[0] ?? []);
    if (name) Object.assign(own, { category, payee: own.payee ?? name });
    // 微信付了打车30，停车费10; but 打车30现金 tells of no other sum.
    const account = own.account ?? ofAll ?? leading;
    leading = tell(pieces.slice(0, pieces.findIndex(isSum))).account ?? leading;
    if (account) own.account = account;
    before = own;
    // 旧喷绘机当废铁卖了300: no category tells what it was.
    const remark = (parts.length > 1 || way === "earned") && { remark: said.typed(withoutJoint(pieces)) };
    const args: Args = { ...common, ...remark, ...(own.amount !== undefined && { category: sort }), ...own };
    const left = moneyLeft(pieces, Number(own.amount ?? 0));
    return areEach ? [...paid].map((payee) => ({ tool, args: { ...args, payee }, left })) : { tool, args, left };
  });
}
