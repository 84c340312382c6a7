/*
 * Reads a follow-up sentence for a customer and either moves the draft to them or copies it for
 * them as a draft with a new id. Both exported readers answer with undefined, a question, or the
 * fields to put on the draft. They also work on the sentence itself: pieces they have used up are
 * taken out of `said.pieces`, and `said.customer` becomes the new customer. Both paths reprice the
 * lines through the same helper, which needs the customer from before that switch.
 */
import { newId } from "../../core/basics/ids";
import { normalizeDiscountRate, roundMoney } from "../../core/basics/numbers";
import { priceForNext } from "../../core/orderMath";
import { isA, isDeed, type Piece, type PieceOf, textOf } from "../../core/reading/pieces";
import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import { findDraftCustomer } from "../../parts/handoff/orderDrafts";
import { clausesOf } from "./clauses";
import { denies } from "./draftChange";
import type { Change, Later, Step } from "./laterSentence";
import { deliveryFields, type OrderDraft, WHEN } from "./orderDraft";
import { atListPrices } from "./priceChange";
import { namesGoods } from "./wishes";

// Whose order it is after all, or who else wants the same.

const isSame = ({ text }: Piece) => /^(?:一样|同样)/.test(text);
const isAlso = (piece: Piece) => piece.text === "也" || isSame(piece);

/** 客户改成启明中学; 不是启明小学，是启明中学; 给启明小学的 */
export function changeCustomer(said: Later, draft: OrderDraft): Step {
  if (
    /(?:^|[,，\s])就?(?:[算写记]|改成|是)散客了?吧?$|^先?(?:不要?|别)[写记填]客户了?吧?(?=$|[,，])/.test(
      said.text.trim(),
    )
  ) {
    // Has to come before the next statement, which clears the `said.customer` that is passed here
    // as the one before.
    const next = priceForNewCustomer(draft, said.products, { before: said.customer, now: undefined });
    Object.assign(said, { customer: undefined, pieces: [] });
    return { fields: { ...next, customerName: "" }, noted: "客户不写", told: "客户去掉", settles: [] };
  }
  const clauses = clausesOf(said.pieces);
  // 打电话给周老师 tells not whose it is.
  const isCalled = (place: number, clause: readonly Piece[]) =>
    /(?:电话|通知|联系|告诉)给?$/.test(textOf(clause.slice(0, place)));
  const isAbout = (clause: readonly Piece[]) =>
    clause.some((piece, place) => piece.kind === "customer" && !isCalled(place, clause));
  // Denied clauses stay in this list though they name no new customer, so that their pieces are
  // checked and taken out as well.
  const told = clauses.filter(isAbout);
  // The last name that is not denied wins: 不是启明小学，是启明中学 gives 启明中学.
  const named = told
    .filter((clause) => !denies(clause))
    .flat()
    .filter(isA("customer"))
    .at(-1);
  if (!named) return undefined;
  const hasChange = told.flat().some(isDeed("change"));
  // 启明中学也一样 wants one more.
  if (told.flat().some(isAlso) && !hasChange) return undefined;
  // What may stand beside the name without making the clause speak of something else. Unknown text
  // passes only as a single character, and without a change deed only if it is one of those
  // listed.
  const isSilent = (piece: Piece) =>
    isA("customer", "filler", "link")(piece) ||
    isDeed("change")(piece) ||
    // 就按这个给启明中学开, 那就给王建国开两盒
    (!draft.customerName && (isDeed("make")(piece) || (isA("count")(piece) && told.flat().some(isDeed("make"))))) ||
    named.meant.some((name) => name.includes(piece.text)) ||
    /^(?:公司|单位|学校|那边)$/.test(piece.text) ||
    // 记王建国账上
    (piece.kind === "unknown" && (hasChange ? piece.text.length < 2 : /^[写记换选算上]$/.test(piece.text)));
  // One other piece is enough to give up, and up to here `said` is untouched.
  if (!told.flat().every(isSilent)) return undefined;
  // 给王建国开两盒, 加急 王建国的
  const saysMore = (piece: Piece) => isA("count")(piece) || WHEN.test(piece.text);
  // Counts and times stay for whatever reads the sentence next: 给王建国开两盒 loses the name and the
  // deed but keeps 两盒.
  said.pieces = said.pieces.filter((piece) => saysMore(piece) || !told.flat().includes(piece));
  return forCustomer(named, said, draft);
}

function forCustomer(named: PieceOf<"customer">, said: Later, draft: OrderDraft): Change | { question: string } {
  // 是物业那个金鼎
  const [one, other] = named.meant.filter((name) => said.text.includes(name.replace(named.text, "")));
  // With several candidates, exactly one must have the rest of its name in the sentence. 物业 picks
  // 金鼎物业 for 金鼎; no match or two matches lead to the question.
  const isOpen = named.meant.length > 1 && (!one || other);
  if (isOpen) return { question: `「${named.text}」是哪一家：${named.meant.join("、")}？` };
  const before = said.customer;
  // Both ends are trimmed, so 叫王建国吧 becomes 王建国. This name is used as it is when no customer is
  // found for it.
  const name = (named.meant.length > 1 && one ? one : named.name).replace(/^叫|[吧啊哦呀了的]+$/g, "").trim();
  said.customer = findDraftCustomer(name, said.customers);
  const next = priceForNewCustomer(draft, said.products, { before, now: said.customer });
  const fields = { ...next, customerName: said.customer?.name ?? name };
  const noted = `客户改成 ${fields.customerName}`;
  // What was agreed on with the one before may not hold for the next.
  const { discountRate } = said.customer ?? {};
  const isAgreed = draft.hasAgreedPrices || draft.priceOverride?.target === "item";
  // Changes only what is told, not the fields.
  const kept = isAgreed && normalizeDiscountRate(discountRate) !== 100;
  const told = kept ? `${noted}（还是原来说好的价，没按 ${discountRate}% 的协议折扣）` : noted;
  return { fields, noted, told, settles: ["客户"] };
}

/** 给金鼎物业也做5盒, 王建国要一份一样的: a draft of its own for somebody else. Goods that are named make a new order. */
export function copyForOther(said: Later, draft: OrderDraft): Step {
  const { pieces, customer } = said;
  const named = pieces.find(isA("customer"));
  if (!named) return undefined;
  // If the name is that of the draft's own customer, it is merely dropped from the pieces and no
  // copy is made.
  const isDrafted = [draft.customerName, customer?.name].some((name) => name && named.meant.includes(name));
  const isCopy = pieces.some(isAlso) || (draft.customerName !== "" && pieces.some(isDeed("make")));
  if (!isDrafted && (!isCopy || namesGoods(pieces))) return undefined;
  // 也做一份
  const isOne = (piece: Piece) =>
    piece.kind === "count" && piece.value === 1 && (pieces.some(isSame) || /[份单]/.test(piece.unit));
  // 一份一样的 asks for the copy itself, so its count goes. The 5盒 in 也做5盒 stays as a quantity, and so
  // does 也做一盒, whose unit is neither 份 nor 单.
  said.pieces = pieces.filter((piece) => !isA("customer")(piece) && (isDrafted || !(isAlso(piece) || isOne(piece))));
  if (isDrafted) return undefined;
  // Runs before `atListPrices`, so that `said` already holds the new customer there.
  const change = forCustomer(named, said, draft);
  if ("question" in change) return change;
  const items = atListPrices(draft.items, said);
  const hasMore = [draft.deliveryAt, draft.requirement, draft.priceOverride, draft.hasAgreedPrices].some(Boolean);
  const noted = hasMore ? `${change.noted}，只照做的东西，说好的价、交期和要求都没有照搬` : change.noted;
  // The order of the spreads matters: the items at list prices replace the repriced ones in
  // `change.fields`.
  return { ...change, noted, fields: { ...change.fields, ...OF_ONE_ORDER, items, id: newId("odraft") } };
}

/** What was agreed on for one order, and holds for nobody else who wants the same. */
const OF_ONE_ORDER: Partial<OrderDraft> = {
  ...deliveryFields(null),
  requirement: "",
  remark: undefined,
  businessDate: undefined,
  priceOverride: undefined,
  hasAgreedPrices: undefined,
  payments: undefined,
  quoted: undefined,
  quoteId: undefined,
  previewImageId: undefined,
  preview: undefined,
  sourceFileName: undefined,
  fileTaskId: undefined,
  sourceDocId: undefined,
  evidence: undefined,
};

/** The lines for another customer: what still costs what the old one paid costs what the new one pays. */
function priceForNewCustomer(
  { items }: OrderDraft,
  products: readonly Product[],
  { before, now }: { before: Customer | undefined; now: Customer | undefined },
): Partial<OrderDraft> {
  const repriced = items.map((item) => {
    // A line with a `productQty` keeps its price whoever the customer is.
    const price = item.productQty === undefined ? priceForNext(item, products, { before, next: now }) : item.price;
    // An unchanged line is handed back as the same object. Otherwise the amount follows the price:
    // 3 at 8 instead of 10 comes to 24.
    return price === item.price ? item : { ...item, price, amount: roundMoney(item.qty * price) };
  });
  // These three belong to the customer before and are cleared even if no price changes.
  return { items: repriced, customerId: undefined, isCustomerChecked: undefined, contact: undefined };
}
