import { normalizeDiscountRate, roundMoney, toCents } from "../../core/basics/numbers";
import { priceForCustomer } from "../../core/orderMath";
import type { Customer } from "../../core/records/customer";
import { WALK_IN } from "../../core/vocabulary";
import type { MatchStatus } from "../matching/archiveMatch";
import { UNSURE_PRICES } from "../matching/productMatch";
import { typedCents } from "./reviewRows";
import type { ReviewInput, ReviewState, WorkItemRow } from "./reviewState";

// Whom the order is for. A match with the archive holds for its own name only.

type Named = Pick<ReviewState, "customerText" | "customerId">;

export const isWalkIn = ({ customerText }: Pick<ReviewState, "customerText">) =>
  customerText.trim() === "" || customerText.trim() === WALK_IN;

/** The record behind the name: the chosen one, else the only one of exactly the name. */
export function namedCustomer({ customers }: Pick<ReviewInput, "customers">, named: Named): Customer | undefined {
  if (isWalkIn(named)) return undefined;
  const sameName = customers.filter(({ name }) => name.trim() === named.customerText.trim());
  return sameName.find(({ id }) => id === named.customerId) ?? (sameName.length === 1 ? sameName[0] : undefined);
}

const discountRateOf = (customer: Customer | undefined) => normalizeDiscountRate(customer?.discountRate);

/** A price of the document, or one that somebody typed on the card, is what the customer was told. */
const isAgreed = ({ fieldSources, isPriceTyped }: WorkItemRow) =>
  fieldSources.price === "file" || isPriceTyped === true;

/** Whether any line has one. The rate of an order comes off all of its lines: then it comes off the others one by one. */
export const haveAgreedPrices = ({ rows }: Pick<ReviewState, "rows">) =>
  rows.some((row) => row.priceStatus === "ok" && isAgreed(row));

/** Percent of the prices from the list that the customer pays; 100 where each price was agreed. */
export function askedRate(input: ReviewInput, state: ReviewState): number {
  const priced = state.rows.filter(({ priceStatus }) => priceStatus === "ok");
  return priced.length > 0 && priced.every(isAgreed) ? 100 : discountRateOf(namedCustomer(input, state));
}

/** Percent of the row's price at which the order has the line. */
export const lineRate = (input: ReviewInput, state: ReviewState, row: WorkItemRow) =>
  haveAgreedPrices(state) && !isAgreed(row) ? askedRate(input, state) : 100;

export function customerStatus(input: ReviewInput, named: Named): MatchStatus {
  // An emptied box is an answer too.
  if (isWalkIn(named) || namedCustomer(input, named)) return "matched";
  const { status } = input.result.mapped.archive.customer;
  return status === "matched" ? "missing" : status;
}

/** The line at the prices of another customer. A price that was agreed stays. */
function repriced(
  row: WorkItemRow,
  { products }: Pick<ReviewInput, "products">,
  before: Customer | undefined,
  now: Customer | undefined,
): WorkItemRow {
  const product = products.find(({ id }) => id === row.productId);
  const isOfArchive =
    product !== undefined && !isAgreed(row) && typedCents(row.price) === toCents(priceForCustomer(product, before));
  const priceOf = (productId: string, price: number) => {
    const offered = products.find(({ id }) => id === productId);
    return offered ? priceForCustomer(offered, now) : price;
  };
  return {
    ...row,
    ...(isOfArchive && { price: String(roundMoney(priceForCustomer(product, now))) }),
    priceNote: now ? row.priceNote.replace(UNSURE_PRICES, "").replace(/^；|；$/g, "") : row.priceNote,
    productCandidates: row.productCandidates.map((candidate) => ({
      ...candidate,
      price: priceOf(candidate.productId, candidate.price),
    })),
  };
}

/** Names the customer, by typing or by a candidate's record. Prices from the shop's archive follow the customer. */
export function nameCustomer(input: ReviewInput, state: ReviewState, name: string, customerId = ""): ReviewState {
  const next = { ...state, customerText: name, customerId, customerChecked: false };
  const [before, now] = [namedCustomer(input, state), namedCustomer(input, next)];
  if (before?.id === now?.id) return next;
  return { ...next, rows: state.rows.map((row) => repriced(row, input, before, now)) };
}
