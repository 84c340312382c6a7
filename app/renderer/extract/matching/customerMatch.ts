import { roundMoney } from "../../core/basics/numbers";
import type { Customer } from "../../core/records/customer";
import { WALK_IN } from "../../core/vocabulary";
import type { CustomerCandidate, CustomerMatch } from "./archiveMatch";
import { bigramOverlap, normalizeMatchText, percent } from "./matchText";

// Whom a document is from. No customer is ever made here.

const FORM_OF_COMPANY = /(?:股份有限公司|有限责任公司|有限公司|公司|商行|门市部|门市|中心|学校|学院)$/;

/** The name without what kind of company it is. */
export const coreCustomerName = (text: string | null | undefined) => namesOf(text).core;

function namesOf(text: string | null | undefined): { name: string; core: string } {
  const name = normalizeMatchText(text);
  return { name, core: name.replace(FORM_OF_COMPANY, "") };
}

/** Whether one name lies in the other. */
const holdsOther = (wanted: string, name: string) =>
  wanted.length >= 2 && name !== "" && (name.includes(wanted) || wanted.includes(name));

type MatchedCustomer = Pick<Customer, "id" | "name"> & Partial<Pick<Customer, "code" | "invoiceTitle">>;

/** How well a record fits the name; null for not at all. */
export const scoreCustomerMatch = (extractedName: string | null | undefined, customer: MatchedCustomer) =>
  scoreNames(namesOf(extractedName), customer);

function scoreNames(
  { name: wanted, core }: ReturnType<typeof namesOf>,
  customer: MatchedCustomer,
): CustomerCandidate | null {
  if (!wanted) return null;
  const { name, core: nameCore } = namesOf(customer.name);
  const { name: title, core: titleCore } = namesOf(customer.invoiceTitle);
  const found = (confidence: number, reason: string) => ({
    customerId: customer.id,
    name: customer.name,
    confidence,
    reason,
  });

  if (wanted === name || wanted === normalizeMatchText(customer.code)) return found(1, "名称 / 编号完全一致");
  if (core && core === nameCore) return found(0.97, "客户名主体一致（去掉公司后缀）");
  if (wanted === title) return found(0.97, "开票抬头一致");
  if (core && core === titleCore) return found(0.95, "开票抬头主体一致");
  if (holdsOther(wanted, name) || holdsOther(core, nameCore)) return found(0.9, "客户名包含关系");
  if (title.length >= 2 && (title.includes(wanted) || wanted.includes(title))) return found(0.85, "开票抬头包含关系");
  const likeness = Math.max(bigramOverlap(wanted, name), bigramOverlap(core, nameCore));
  return likeness >= 0.4 ? found(roundMoney(0.55 + 0.35 * likeness), `名称相似 ${percent(likeness)}`) : null;
}

const MOST_CANDIDATES = 4;
const SURE = 0.9;
/** How far the best must be ahead of the next. */
const LEAD = 0.1;

/** The record behind a document's customer, where there is no doubt about it. */
export function matchExtractCustomer<Record extends MatchedCustomer>(
  extractedName: string | null,
  customers: readonly Record[],
): { customer: Record | null; match: CustomerMatch } {
  const missing = (reason: string, extractedName: string | null = null) => ({
    customer: null,
    match: { status: "missing" as const, extractedName, candidates: [], reason },
  });
  // A walk-in is nobody's record, also where a customer's name begins with the word.
  if (!extractedName || extractedName === WALK_IN) return missing("文件里没有识别到客户名称");
  const wanted = namesOf(extractedName);
  const candidates = customers
    .flatMap((customer) => scoreNames(wanted, customer) ?? [])
    .sort((a, b) => b.confidence - a.confidence)
    .slice(0, MOST_CANDIDATES);
  const [best, next] = candidates;
  if (!best) return missing(`客户档案里没有匹配到「${extractedName}」`, extractedName);

  const isAhead = !next || roundMoney(best.confidence - next.confidence) >= LEAD;
  const customer = customers.find(({ id }) => id === best.customerId);
  if (customer && best.confidence >= SURE && isAhead) {
    const reason = `匹配到客户「${best.name}」（${best.reason}）`;
    return { customer, match: { status: "matched", extractedName, candidates, selectedId: customer.id, reason } };
  }
  const reason = next ? "客户名命中多个档案，需要确认" : `客户名只到「${best.name}」的相似度，需要确认`;
  return { customer: null, match: { status: "ambiguous", extractedName, candidates, reason } };
}
