import { roundMoney } from "../../../core/basics/numbers";
import { readNumeral } from "../../../core/basics/numerals";
import { NUMBER } from "../../../core/reading/figures";
import { leftOver } from "../../../core/reading/leftOver";
import { isA, type Piece, type PieceOf, textOf } from "../../../core/reading/pieces";
import type { Sentence, ShopWords } from "../../../core/reading/readSentence";
import { isMatter } from "../../../core/reading/words";
import type { Expense } from "../../../core/records/money";
import { ASKS_THE_WAY } from "../../answers/help/spokenWays.data";
import { asksOutright, moneyWayOf } from "../../answers/intents/moneyWay";
import { costIn } from "../../answers/intents/spendingText";
import type { PlanValue } from "../../answers/planRecords";
import {
  type Args,
  amountStep,
  type Clause,
  isDeed,
  isSum,
  numberOf,
  partsOf,
  pastOf,
  pricedUnit,
  readClause,
  tellFields,
  withoutLead,
} from "../../answers/records/readRecord";
import { RECORD_WORDS } from "../../answers/records/recordWords.data";
import {
  findWriteTool,
  type WriteAction,
  type WriteEntity,
  type WriteTool,
  writeToolField,
} from "../../answers/records/writeTools";
import { findExpense, nameOf, searchedAs } from "./bookedExpenses";
import { newEntries } from "./newEntries";
import { LAST } from "./planTexts";
import { matchRecordByName, type PlanRecords, planWords, recordsOf } from "./recordNames";

// What a part of a sentence wants done to which record.

export interface Wish {
  tool: WriteTool;
  args: Args;
  /** The field that it names without a value: 改下名片价格. */
  open?: string | undefined;
  /** What it says besides, word for word. */
  left: readonly string[];
}

const has = (pieces: readonly Piece[], ...deeds: readonly string[]) => pieces.some((piece) => isDeed(piece, ...deeds));

/** Whose fields these are where no record is named. */
const OWNERS: readonly (readonly [WriteEntity, fields: string])[] = [
  ["product", "price cost stock spec"],
  ["account", "openingBalance account"],
  ["customer", "phone contact address discountRate creditLimit creditDays group invoiceTitle taxNo"],
];

const fieldsIn = (pieces: readonly Piece[]) => pieces.flatMap((piece) => (piece.kind === "field" ? piece.fields : []));

function kindOf(pieces: readonly Piece[]): WriteEntity | undefined {
  const fields = fieldsIn(pieces);
  const owner = OWNERS.find(([, owned]) => owned.split(" ").some((field) => fields.includes(field)))?.[0];
  // 画册先别卖了，供货商断货
  if (pieces.some(isA("goods")) && pieces.some((piece) => piece.kind === "value" && piece.means.active === false))
    return "product";
  const nouns = pieces.flatMap((piece) => (piece.kind === "record" ? piece.record : []));
  const noun = RECORD_WORDS.find(([kind]) => nouns.includes(kind))?.[0];
  if (noun) return noun;
  if (nouns.length > 0) return undefined;
  const person = pieces.find(isA("customer", "supplier"));
  // 华兴装饰工程有限公司 as a title sells nothing.
  if (person && (owner === "customer" || !pieces.some(isA("goods")))) return person.kind;
  if (pieces.some(isA("goods")) || pieces.some((piece) => piece.kind === "trait" && piece.trait === "paper"))
    return "product";
  // 把昨天的胶水改成65
  const isCorrected = has(pieces, "change", "remove") || pastOf(pieces).size > 0;
  const isBooked = isCorrected && pieces.some(isA("day", "period")) && costIn(textOf(pieces)) !== null;
  // 新来个店员叫赵敏，电话13755556666 is no customer.
  return /店员|员工/.test(textOf(pieces)) ? undefined : (owner ?? (isBooked ? "expense" : undefined));
}

interface Named {
  name?: string;
  from: readonly Piece[];
}

const isOfName = isA("unknown", "customer", "supplier", "account", "goods", "trait", "size", "length");
const withoutQuotes = (text: string) => text.replace(/^[「『“"']|[」』”"']$/g, "");
/** What stands in front of a new name and is no part of it: 给王小样建档, 咱现在能印手机壳了，加到商品里. */
const leadsToName = ({ text }: Piece) =>
  /^(?:咱们?|我们|店里|现在|也?[能会]|可以|[印做卖]|[给把将帮请:：的是里]|一?个|新的|帮我|麻烦|[存记建加录]?一下|[存记建加录]|\s+)$/.test(
    text,
  );
const isNameField = (piece: Piece) => piece.kind === "field" && piece.fields.includes("name");

/** What a new record is called: the words behind 叫 or behind its kind, else the first that can be a name. */
export function newName({ pieces, typed }: Clause): Named {
  const isEnd = (piece: Piece) =>
    isA("blank", "link", "record", "field", "rate")(piece) ||
    isSum(piece) ||
    (piece.kind === "value" && piece.means.phone !== undefined) ||
    isDeed(piece, "create", "change", "book");
  const names = partsOf(pieces, isEnd)
    .map((part) => withoutLead(part, leadsToName))
    .filter((part) => part.some(isOfName));
  const leads = [pieces.find(isNameField), pieces.filter(isA("record")).at(-1)].map((lead) => lead?.at ?? Number.NaN);
  const behind = leads.flatMap((at) => names.find(([first]) => first && first.at > at) ?? []);
  const from = behind.length > 0 ? behind : (names[0] ?? []);
  return { name: withoutQuotes(typed(from)), from };
}

/** 何姐 speaks for the customer for whom she works, as does 社区黄书记 for 滨江社区. */
function personIn(part: readonly Piece[]): string | undefined {
  const known = part.filter(isA("customer", "supplier")).flatMap(({ meant }) => meant);
  const isOfThem = ({ kind, text }: Piece) => kind === "unknown" && known.some((name) => name.includes(text));
  const people = part.filter((piece) => piece.kind !== "blank" && !isOfThem(piece));
  const names = new Set(people.flatMap((piece) => (isA("customer", "supplier")(piece) ? piece.meant : "")));
  return names.size === 1 ? [...names][0] || undefined : undefined;
}

/** Every word that can name a record; a blank parts no name. */
const namesIn = ({ pieces, typed }: Clause, used: ReadonlySet<Piece>) =>
  partsOf(pieces, (piece) => used.has(piece) || !(isOfName(piece) || piece.kind === "blank"))
    .filter((part) => part.some(isOfName))
    .map((part) => ({ part, text: personIn(part) ?? withoutQuotes(typed(part).trim()) }))
    .filter(({ text }) => text.length > 1);

/** The records that are to be changed; none where it is not clear which of several is meant. */
export function findTargets(
  clause: Clause,
  entity: WriteEntity,
  records: PlanRecords,
  used: ReadonlySet<Piece> = new Set(),
): Named[] {
  const names = namesIn(clause, used);
  const known = names.flatMap(({ text, part }) => {
    const { hit, candidates } = matchRecordByName(recordsOf(entity, records), text);
    return hit || candidates.length > 0 ? { name: hit?.name ?? text, from: part, isSure: hit !== undefined } : [];
  });
  // 海报改成和名片一样 changes no 名片.
  const change =
    clause.pieces.find((piece) => isDeed(piece, "change", "raise", "lower"))?.at ?? Number.POSITIVE_INFINITY;
  const before = known.filter(({ from: [first] }) => first && first.at < change);
  // 刘工那个公司 names one, and so does 启明小学的吴主任, whoever else has a 吴主任.
  const isPerson = isA("customer", "supplier");
  const isTheirs = ({ from: [first] }: Named) => {
    const [whose, of] = first ? clause.pieces.slice(0, clause.pieces.indexOf(first)).slice(-2) : [];
    return of?.text === "的" && whose !== undefined && isPerson(whose);
  };
  const ofPeople = known.filter((each) => each.from.some(isPerson) && !isTheirs(each));
  const meant = ofPeople.length > 0 ? ofPeople : before.length > 0 ? before : known;
  if (meant.length === 0) return names.slice(0, 1).map(({ text, part }) => ({ name: text, from: part }));
  return meant.length === 1 || meant.every(({ isSure }) => isSure) ? meant : [];
}

/** "刚才那笔", or 昨天那笔水电费 as it is booked, else by its category and day. */
function entryTarget(about: readonly Piece[], booked: Expense | undefined): Named {
  const name = booked ? nameOf(booked) : searchedAs(about) || LAST;
  return { name, from: about };
}

/** 涨5块, but 涨到20 tells the price itself. */
const isStep = (piece: Piece, place: number, all: readonly Piece[]) =>
  (isDeed(piece, "raise", "lower") && !piece.text.endsWith("到")) || isAddedToEach(piece, all[place - 1]);
/** 文件袋一个加五毛, KT板一平米加10块 */
const isAddedToEach = (piece: Piece, before: Piece | undefined) =>
  isAdded(piece) && before !== undefined && isOne(before) && !(before.kind === "count" && before.unit === "块");
const isOne = (piece: Piece) => isA("count", "area", "length")(piece) && piece.value === 1;
/** Where a field is named: 额度再加两千. */
const isAdded = ({ text }: Piece) => /^再?(?:[加减提延砍]|宽限)掉?了?$/.test(text);

export const isStepSum = (piece: Piece): piece is PieceOf<"money" | "number" | "count"> =>
  isA("money", "number")(piece) || (piece.kind === "count" && piece.unit === "块");

const PERCENT = new RegExp(`百分之${NUMBER}|${NUMBER}(?:%|个(?:百分)?点)`);
const TENTHS = new RegExp(`${NUMBER}成(半)?`);

/** Which part of what it was: 10%, 百分之五, 两成半, 一半, 翻倍. */
function shareIn(text: string): number | undefined {
  const [, behind, before = behind] = PERCENT.exec(text) ?? [];
  const [, tenths, half] = TENTHS.exec(text) ?? [];
  if (before) return (readNumeral(before) ?? 0) / 100;
  if (tenths) return (readNumeral(tenths) ?? 0) / 10 + (half ? 0.05 : 0);
  return /[加翻一][倍番]/.test(text) ? 1 : /半(?![年天个])/.test(text) ? 0.5 : undefined;
}

/** Of a discount nobody can tell which way 降5个点 goes. */
const STEPPED = ["cost", "price", "creditLimit", "creditDays", "discountRate"] as const;

interface Step {
  key: (typeof STEPPED)[number];
  isLower: boolean;
  by: number;
  share: number | undefined;
}

/** 卖贵了，改28 and 涨价了，以后一盒卖35 tell the price behind it, 35块，因为涨价了 before it, and 库存减两盒 no price. */
function findStep(pieces: readonly Piece[], kind: WriteEntity): Step | undefined {
  const fields = fieldsIn(pieces);
  const key = STEPPED.find((each) => fields.includes(each)) ?? (kind === "product" ? "price" : undefined);
  const place = pieces.findIndex((piece, at) => isStep(piece, at, pieces) || (fields.length > 0 && isAdded(piece)));
  const behind = pieces.slice(place);
  const share = shareIn(textOf(behind));
  // 额度调成原来的一半: a share is never the figure itself.
  const said = place < 0 && key !== "discountRate" ? shareIn(textOf(pieces)) : undefined;
  if (key && said !== undefined) return { key, isLower: true, by: 0, share: 0 };
  const sum = behind.findIndex((piece) => isStepSum(piece) || piece.kind === "period");
  const lead = behind.slice(0, Math.max(0, sum));
  const isSaidAnew =
    /卖|现在/.test(textOf(lead)) ||
    lead.some((piece) => piece !== pieces[place] && isDeed(piece, "change")) ||
    lead.some((piece) => piece.kind === "field" && piece.fields.includes("price")) ||
    // 便宜2块一盒 tells by how much.
    behind.some(
      (piece, at) =>
        piece.kind === "money" && piece.role === "price" && (at > 1 || /价/.test(pieces[place]?.text ?? "")),
    );
  const isTold = sum >= 0 || share !== undefined;
  if (!key || place < 0 || !isTold || isSaidAnew || fields.includes("stock")) return undefined;
  const isLower = isDeed(pieces[place], "lower") || /[减砍]/.test(pieces[place]?.text ?? "");
  return { key, isLower, share, by: (behind[sum] && numberOf(key, behind[sum])) ?? 0 };
}

/** What a record's figure is once it has gone up or down; nothing where that is hardly meant. */
function stepped(
  { key, isLower, by, share }: Step,
  target = "",
  { products, customers }: PlanRecords,
): Args | undefined {
  if (key === "discountRate") return undefined;
  const isPrice = key === "price" || key === "cost";
  const before = isPrice
    ? matchRecordByName(products, target).hit?.[key]
    : matchRecordByName(customers, target).hit?.[key];
  // Nobody who may not owe anything yet has a limit that could grow.
  if (before === undefined || (!isPrice && before === 0)) return undefined;
  const change = share === undefined ? by : before * share;
  // 降价20 of what costs 22 means the new price, or else a mistake: nobody gives it away.
  const isUnlikely = isPrice && before > 0 && change > before / (isLower ? 2 : 1);
  const value = roundMoney(before + (isLower ? -change : change));
  return change > 0 && value > 0 && !isUnlikely ? { [key]: value } : undefined;
}

/** No price grows like that at once. */
const MOST_TIMES = 50;

const MORE_STOCK = /[加增补添]|[多来到进]了|[到进]货|入库/;
const LESS_STOCK = /[减扣]|[少坏丢碎破烂]了|[用领拿][掉了]|报废/;
/** 只有430个 and 加到50个 tell all there is. */
const ALL_STOCK = /(?:[成为到至是有剩]|实际|现在|库存)[\s:：]*$/;

/** 桌牌坏了两个, but where 启明小学说名片少了两盒 a customer complains, and 名片多了吗 asks. */
const isStockStep = (pieces: readonly Piece[]) =>
  pieces.some(isA("goods")) &&
  pieces.filter(isA("count")).length === 1 &&
  pieces.every(
    (piece) =>
      isA("goods", "count", "unknown", "tells", "filler", "field", "blank", "link")(piece) || isDeed(piece, "change"),
  ) &&
  /多了|[少坏丢碎破烂]了|[用扣][掉了]/.test(textOf(pieces));

/** By how much the stock of an article changes: 库存加5个, 桌牌坏了两个. */
function stockStep(pieces: readonly Piece[]): number | undefined {
  const said = pieces.filter(isA("count", "number"));
  const [by] = said;
  // 坏了两个 库存要减2
  if (
    !by ||
    said.some(({ value }) => value !== by.value) ||
    !(fieldsIn(pieces).includes("stock") || isStockStep(pieces))
  )
    return undefined;
  const text = textOf(pieces);
  if (ALL_STOCK.test(textOf(pieces.slice(0, pieces.indexOf(by))))) return undefined;
  return LESS_STOCK.test(text) ? -by.value : MORE_STOCK.test(text) ? by.value : undefined;
}

/** What is left of an article then; nothing where nobody counts it. */
function steppedStock({ pieces }: Clause, target: string | undefined, { products }: PlanRecords): Args | undefined {
  const step = stockStep(pieces);
  const stock = target === undefined ? undefined : matchRecordByName(products, target).hit?.stock;
  return step && stock ? { stock: Math.max(0, stock + step) } : undefined;
}

/** Whether the work is ordered: 海报3张 changes nothing of the price list. */
const isOrder = (pieces: readonly Piece[]) =>
  pieces.some(isA("goods")) &&
  !pieces.some((piece) => piece.kind === "field" && piece.fields.includes("stock")) &&
  pieces.some(
    (piece, place) =>
      piece.kind === "size" ||
      // 门牌要6块
      (piece.kind === "count" && isDeed(pieces[place - 1], "make")) ||
      // 画册一本少两块
      (isA("count", "area", "length")(piece) &&
        !(piece.kind === "count" && piece.unit === "块") &&
        !(isOne(piece) && pieces.some(isStep))),
  );

/** 名片5盒，便宜到130 is what this order is to cost. */
function isOrderDiscount(pieces: readonly Piece[]): boolean {
  const change = pieces.findIndex((piece) => isDeed(piece, "change") && /^(?:便宜|优惠|降|减)/.test(piece.text));
  return pieces.slice(0, Math.max(0, change)).some((piece) => piece.kind === "count" && piece.value > 1);
}

export const wantsDeletion = (pieces: readonly Piece[]) =>
  !/不小心|误删/.test(textOf(pieces)) &&
  pieces.some((piece) => isDeed(piece, "remove") && /删|移除|作废/.test(piece.text)) &&
  kindOf(pieces) !== undefined;

/** Whether the sentence says that something is to be written, and does not only tell how it is. */
function actionSaid(pieces: readonly Piece[], kind: WriteEntity): WriteAction | undefined {
  // 新客户 红杉科技
  const isNew = pieces.some((piece) => piece.kind === "record" && piece.text.startsWith("新"));
  // 加个备注 adds to a record.
  const isOfRecord = isA("field", "value", "rate");
  const adds = pieces.some((piece, place) => isDeed(piece, "create") && !isOfRecord(pieces[place + 1] ?? piece));
  const isCreated = adds || (isNew && pieces.some(isA("unknown")));
  // 那笔快递费是18不是28
  const isDenied = (kind === "expense" || kind === "income") && pastOf(pieces).size > 0;
  // 不对，要滨江社区的 corrects what was said, and 按这个给启明中学开 orders.
  const isChange = pieces.some((piece) => isDeed(piece, "change") && !/^(?:(?:不对)+|按)$/.test(piece.text));
  if ((isChange || isDenied) && (!isCreated || /改|更|调/.test(textOf(pieces)))) return "update";
  return isCreated ? "create" : undefined;
}

/** 启明小学以后打95折, 胸牌涨一块, 名片停用: a known record, and what is true of it from now on. */
function tellsNews(pieces: readonly Piece[], kind: WriteEntity): boolean {
  const isAboutKnown = pieces.some(isA("customer", "supplier", "goods")) || fieldsIn(pieces).includes("stock");
  if (!isAboutKnown || (isOrder(pieces) && !isStockStep(pieces))) return false;
  // 锦旗一面八十，钱给了微信: no article has an account.
  const hasField = (key: string) => writeToolField(findWriteTool(kind, "update"), key) !== undefined;
  return (
    // 叫跑腿送名片 gives no name.
    fieldsIn(pieces).some((field) => field !== "name" && hasField(field)) ||
    pieces.some((piece) => piece.kind === "value" && Object.keys(piece.means).some(hasField)) ||
    isStockStep(pieces) ||
    pieces.some((piece) => piece.kind === "money" && /^[单售]价/.test(piece.text)) ||
    pieces.some(kind === "product" ? isStep : isA("rate"))
  );
}

/** 加一个产品叫铁圈装订 tells no money that was paid for it. */
const filesGoods = (pieces: readonly Piece[]) =>
  pieces.some((piece, place) => {
    const isList = (each?: Piece) => each?.kind === "record" && each.record === "product";
    return isDeed(piece, "create") && (isList(pieces[place - 1]) || isList(pieces[place + 1]));
  });

/** A remark may hold any words: 备注：发票要专票. */
function withoutRemark(pieces: readonly Piece[]): readonly Piece[] {
  const remark = pieces.findIndex((piece) => piece.kind === "field" && piece.fields.includes("remark"));
  return remark < 0 ? pieces : pieces.slice(0, remark + 1);
}

/** 明信片2元，车贴35元: a name with a price of its own is another product. Each keeps what leads to them all. */
function eachProduct(pieces: readonly Piece[]): (readonly Piece[])[] {
  const lead = pieces.filter((piece) => isDeed(piece, "create") || piece.kind === "record");
  const areSeveral = lead.some(({ text }) => /[两二三四五六七八九十几\d]/.test(text));
  const isSaid = (piece: Piece) => !isA("blank", "filler")(piece);
  const isPrice = (piece?: Piece) => piece?.kind === "field" && piece.fields.includes("price");
  const starts = [0];
  for (const [place, piece] of pieces.entries()) {
    const before = pieces.slice(starts.at(-1), place).filter(isSaid);
    const last = before.at(-1);
    const next = pieces.slice(place).find((each) => isSaid(each) && !isOfName(each));
    const isBegun = isOfName(piece) && last && !isOfName(last) && last.kind !== "field";
    const isPriced = before.some(isSum) && next && (isSum(next) || isPrice(next));
    if (isBegun && (isPriced || (areSeveral && before.some(isOfName)))) starts.push(place);
  }
  return starts.map((start, place) => [...(place > 0 ? lead : []), ...pieces.slice(start, starts[place + 1])]);
}

function newRecord(clause: Clause, tool: WriteTool): Wish {
  const { pieces } = clause;
  const { name, from } = newName(clause);
  // 同行 is what a customer is, and no part of 同行印务.
  const rest = { ...clause, pieces: pieces.filter((piece) => !from.includes(piece) && !isNameField(piece)) };
  const { args, used } = tellFields(rest, tool);
  const unit = tool.entity === "product" && args.price !== undefined && pricedUnit(rest.pieces);
  const left = leftIn(pieces, used, from, tool);
  return { tool, args: { ...(name && { name }), ...(unit && { unit }), ...args }, left };
}

/** What the clause wishes for, one wish for each record; none when it asks, orders or only tells something. */
export function readWishes(clause: Clause, records: PlanRecords): Wish[] {
  const { pieces } = clause;
  const isGoods = filesGoods(pieces);
  const entries = isGoods ? [] : newEntries(clause, records);
  if (entries.length > 0) return entries;
  const kind = kindOf(withoutRemark(pieces));
  if (!kind || asksOutright(withoutRemark(pieces), planWords(records)) || wantsDeletion(pieces)) return [];
  // 李师傅来拿海报，付了80 and 东方律所把欠的1662转来了，登记一下 are money. 信封到了300个，库存加上 only counts.
  const isStock = fieldsIn(pieces).includes("stock") && stockStep(pieces) !== undefined && !pieces.some(isA("money"));
  if (!isGoods && !isStock && !/^(?:expense|income)$/.test(kind) && moneyWayOf(pieces, planWords(records))) return [];
  if (kind === "product" && isOrderDiscount(pieces)) return [];
  // 号码布不做了，改做胸牌300个 and 海报不做了，改成条幅5米 are orders.
  const isInstead = has(pieces, "make");
  if (isOrder(pieces) && isInstead && fieldsIn(pieces).length === 0) return [];
  const said = actionSaid(pieces, kind);
  const tool = (said || tellsNews(withoutRemark(pieces), kind)) && findWriteTool(kind, said ?? "update");
  if (!tool) return [];

  if (tool.action === "create") {
    return (kind === "product" ? eachProduct(pieces) : [pieces]).map((own) =>
      newRecord({ ...clause, pieces: own }, tool),
    );
  }
  const isEntry = kind === "expense" || kind === "income";
  const change = pieces.map((piece) => isDeed(piece, "change")).lastIndexOf(true);
  const about = pieces.slice(0, change < 0 ? pieces.length : change);
  const booked =
    kind === "expense" ? findExpense([...new Set([...about, ...pastOf(pieces)])], records.expenses) : undefined;
  // 林律师说那笔1662的明天转 tells of a customer's money, and 租金涨到450了 of another month.
  if (isEntry && ((!booked && pieces.some(isA("customer", "supplier"))) || /^[涨降]/.test(pieces[change]?.text ?? "")))
    return [];
  const { args: told, used } = tellFields(clause, tool);
  // 那笔快递费是18不是28: what it is called stays as it is.
  const isOld = (key: string, value: PlanValue) =>
    isEntry &&
    (key === "amount"
      ? booked?.amount === value
      : key === "date" && told.settled
        ? true
        : /^(?:category|payee|date)$/.test(key) &&
          (change < 0 || String(booked?.[key as "payee"] ?? "").includes(String(value))));
  const args: Args = Object.fromEntries(Object.entries(told).filter(([key, value]) => !isOld(key, value)));
  const by = isEntry ? amountStep(pieces) : 0;
  if (by && booked) args.amount = roundMoney(booked.amount + by);
  else if (by) delete args.amount;
  const found = isEntry ? [entryTarget(about, booked)] : findTargets(clause, kind, records, used);
  // 周老师换号了，是启明小学的 names one customer twice.
  const isAgain = (piece: Piece) =>
    isA("customer", "supplier")(piece) && found.some(({ name = "" }) => piece.meant.includes(name));
  const names = [...found.flatMap(({ from }) => from), ...pieces.filter(isAgain)];
  // 启明小学周老师 is one customer.
  const targets = found.length > 0 ? new Set(found.map(({ name }) => name)) : [undefined];
  const step = findStep(pieces, kind);
  // A step that cannot be worked out is no price.
  const isStepped = (key: string) => key === step?.key || (kind === "product" && /^(?:price|stock)$/.test(key));
  const isStepTold = step !== undefined || (kind === "product" && stockStep(pieces) !== undefined);
  return [...targets].flatMap((target) => {
    const changed =
      (kind === "product" ? steppedStock(clause, target, records) : undefined) ??
      (step && stepped(step, target, records));
    // 海报改成15张 corrects an order.
    const isOpen = said !== undefined && !isOrder(pieces);
    if (!isOpen && Object.keys(args).length === 0 && changed === undefined && !step) return [];
    const others = Object.fromEntries(Object.entries(args).filter(([key]) => !isStepped(key)));
    const values = isStepTold ? { ...others, ...changed } : args;
    // 宣传单改三千 is how many, unless the price is named.
    const price = matchRecordByName(records.products, target ?? "").hit?.price;
    if (kind === "product" && !fieldsIn(pieces).includes("price") && price && Number(values.price) > price * MOST_TIMES)
      return [];
    const { remark } = matchRecordByName(recordsOf(kind, records), target ?? "").hit ?? booked ?? {};
    const noted = args.remark && { remark: remarkOf(String(args.remark), remark) };
    const all = { ...(target && { target }), ...values, ...noted };
    const open = fieldsIn(pieces).find((key) => writeToolField(tool, key));
    // 过塑以后一张两块五，进价也涨了三毛
    const isTold = (piece: Piece) =>
      !isSum(piece) || ("value" in piece && [step?.by, ...Object.values(values)].includes(piece.value));
    return { tool, args: all, open, left: changed ? leftOver(pieces, isTold) : leftIn(pieces, used, names, tool) };
  });
}

const ADDED =
  /^[里中后面头边上再也]*(?:[加补添写记]上?一?[句条]|(?:[加补添]上|追加|补充|增加)(?:一?[句条])?)(?:话|说明)?[\s:：,，]*/;

/** 备注加上：加急 keeps what stands there. */
function remarkOf(told: string, before = ""): string {
  const more = withoutQuotes(told.replace(ADDED, ""));
  return ADDED.test(told) && more ? [before.trim(), more].filter(Boolean).join("；") : told;
}

/** Also a value for which the tool has no field: 新增客户蓝天公司，挂账. */
function leftIn(pieces: readonly Piece[], used: ReadonlySet<Piece>, name: readonly Piece[], tool: WriteTool): string[] {
  const past = pastOf(pieces);
  // 胸牌一个卖六块, 改一下客户资料
  const isIdle = (piece: Piece) =>
    (piece.kind === "count" && piece.value === 1) || (piece.kind === "goods" && isMatter(piece.word));
  // 名片纸涨价了，名片改成35一盒
  const isNamed = (piece: Piece) => name.some(({ kind, text }) => kind === piece.kind && text === piece.text);
  const isUsed = (piece: Piece) => used.has(piece) || past.has(piece) || isNamed(piece) || isIdle(piece);
  const isHomeless = (piece: Piece) =>
    !isUsed(piece) &&
    // 改名叫王建国图文，电话也换成…: no plan gives another name.
    ((tool.action === "update" && isNameField(piece) && !writeToolField(tool, "name")) ||
      (piece.kind === "value"
        ? !Object.keys(piece.means).some((key) => writeToolField(tool, key))
        : // 做纸箱的 of a new supplier; of a change it is mostly the reason.
          tool.action === "create" && piece.kind === "unknown" && piece.text.length > 1));
  return [...leftOver(pieces, isUsed), ...pieces.filter(isHomeless).map(({ text }) => text.trim())];
}

/** Whether the user wants a record created, changed or deleted, where no plan could be made of it. */
export function isWriteRequest(question: string, shop?: ShopWords): boolean {
  const { pieces } = readClause(question, shop);
  if (pieces.some(isA("asks")) || ASKS_THE_WAY.test(question)) return false;
  const kind = kindOf(pieces);
  return (
    wantsDeletion(pieces) || (has(pieces, "create", "change") && (kind !== undefined || pieces.some(isA("field"))))
  );
}

const IS_GONE =
  /删|作废|录重|开重|重复|[那这]一?[张个]?单子?(?:[他她]们?|客[户人]|人家|都|就|也)*(?:不[要做印]了|取消)/;
/** The number of an order that the text names. */
export const orderCodeIn = (text: string) => /\bGD\d{8,}/i.exec(text)?.[0].toUpperCase();
/** 昨儿那单客户记岔了, 李姐面馆那单锦旗不要了, GD2701030001备注加上加急: orders are changed on their page. The question that the help answers with the way. */
export function findOrderChange({ pieces, typed }: Sentence): string | undefined {
  const renamed = /[改换]了?新?名(?!片)|名[字称]?[改换]/.test(typed) && pieces.find(isA("customer", "supplier"));
  if (renamed) return `${renamed.kind === "customer" ? "客户" : "供货商"}的名称、电话填错了怎么改？`;
  // 王建国那单台历，人家说只要三十本了
  const isSaid =
    has(pieces, "change", "remove") || /[录记开写][岔错重]|划掉|作废|备注|只要[^,，]{1,8}了[吧啊。]*$/.test(typed);
  // 启明小学那份报价对方同意了，改成已接受
  if (
    isSaid &&
    /报价.*(?:状态|接受|同意|成交|确认|黄了|没谈成)|(?:接受|同意).*报价.*状态/.test(typed) &&
    !pieces.some(isA("asks"))
  )
    return "报价成交了怎么标记？";
  if (!isSaid || !(orderCodeIn(typed) || /那[一两]?[单张](?![个价])|单[号据]/.test(typed))) return undefined;
  if (pieces.some((piece) => isA("asks")(piece) && piece.text !== "订单")) return undefined;
  return IS_GONE.test(typed) ? "客人不要了，这单作废" : "单开错了，改一下";
}
