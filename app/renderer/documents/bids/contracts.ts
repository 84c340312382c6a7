/*
 * Creates contracts for a bid package, moves them between templates and works out what their
 * papers need: parties, quote, title, amount and file name. Three tables keyed by template hold
 * the payment texts, the terms printed for empty fields and the facts shown, and a supplement is
 * treated apart from its template in the last two. A contract points to a slot of the package by
 * index; through that slot come party B and the quote, whose total may become the amount. The
 * functions change neither package nor contract but return new values, or the given ones where
 * nothing differs.
 */
import { addDays, monthStart, parseDate, todayDate } from "../../core/basics/dates";
import { roundMoney } from "../../core/basics/numbers";
import { trimmed } from "../../core/basics/texts";
import { slotSubject } from "../../core/bids/bidSubjects";
import type { BidContract, BidPackage, BidSubject, ContractTemplateKey } from "../../core/records/bids";
import type { DateText, Money } from "../../core/records/common";
import type { Customer } from "../../core/records/customer";
import type { Quote } from "../../core/records/quote";
import { fileNamePart } from "./fileNames";

// The contracts that a package carries: their templates, parties, titles and numbers. What they print: `contractPages.ts`.

export interface ContractTemplate {
  key: ContractTemplateKey;
  label: string;
  /** As file names call it. */
  short: string;
  hint: string;
}

/**
 * Kept under its own name because `findContractTemplate` falls back to it and must always have a
 * template to return.
 */
const GOV_PRINT: ContractTemplate = {
  key: "gov-print",
  label: "政府采购印刷服务采购合同",
  short: "政府采购印刷服务采购合同",
  hint: "定点印刷 / 政府采购项目：一价一表、国库集中支付、一式三份，四页",
};

export const CONTRACT_TEMPLATES: readonly ContractTemplate[] = [
  GOV_PRINT,
  {
    key: "frame-print",
    label: "打印复印装订合同",
    short: "打印复印装订合同",
    hint: "设计院、长期客户：月结 + 单项明细附表 + 合同期限，两页",
  },
  {
    key: "ad-production",
    label: "广告制作合同",
    short: "广告制作合同",
    hint: "喷绘写真 / 门头 / 物料制作安装：预付 30% + 验收后 70%，含质保与安全责任，两页",
  },
  {
    key: "year-frame",
    label: "年度印刷服务框架协议",
    short: "年度框架协议",
    hint: "一年期框架：按报价单核价、月结、响应时效与续签，两页",
  },
];

export const DEFAULT_CONTRACT_TEMPLATE: ContractTemplateKey = "gov-print";
export const DEFAULT_DELIVERY_DAYS = 15;
export const DEFAULT_BREACH_RATE = 5;
export const DEFAULT_DELIVERY_MODE = "自取";
export const DEFAULT_DISPUTE_TEXT = "1、协商解决；\n2、提请仲裁；\n3、向人民法院提起诉讼。";

/**
 * Undefined for an unknown key; the three lookups below differ in what they make of that: the
 * first template, a plain label, or false.
 */
const entryOf = (key: string) => CONTRACT_TEMPLATES.find((template) => template.key === key);

export const findContractTemplate = (key: string): ContractTemplate => entryOf(key) ?? GOV_PRINT;
export const contractTemplateLabel = (key: string) => entryOf(key)?.label ?? "合同";
export const isContractTemplate = (key: string): key is ContractTemplateKey => entryOf(key) !== undefined;

const MONTHLY_PAYMENT =
  "按月结算：每月底汇总当月已交付的服务费用，甲方核对无误并收到乙方开具的正式发票后，分期向乙方支付。";

/**
 * The record type demands a text for each template key, so a new key does not compile until it has
 * one here.
 */
const DEFAULT_PAYMENT_TEXTS: Readonly<Record<ContractTemplateKey, string>> = {
  "gov-print": "国库集中支付",
  "frame-print": MONTHLY_PAYMENT,
  "ad-production": "预付款 30%，验收合格后 7 日内付清余款 70%。",
  "year-frame": MONTHLY_PAYMENT,
};

/**
 * An unknown key gets the text of `GOV_PRINT`, since the key is resolved to a template first.
 */
export const defaultPaymentText = (key: string) => DEFAULT_PAYMENT_TEXTS[findContractTemplate(key).key];

/** The terms that a contract may leave empty. */
export type ContractTerms = Pick<
  BidContract,
  "paymentText" | "deliveryDays" | "deliveryMode" | "breachRate" | "dispute"
>;

/**
 * These can differ from what `newBidContract` fills in: "ad-production" starts with 15 delivery
 * days, but prints 7 once that field is emptied. Leaving a key out has a meaning of its own:
 * "frame-print" has no `breachRate`, so its paper has no penalty clause.
 */
const PRINTED_TERMS: Readonly<Record<ContractTemplateKey, Partial<ContractTerms>>> = {
  "gov-print": {
    paymentText: DEFAULT_PAYMENT_TEXTS["gov-print"],
    deliveryDays: DEFAULT_DELIVERY_DAYS,
    breachRate: DEFAULT_BREACH_RATE,
    dispute: DEFAULT_DISPUTE_TEXT,
  },
  "frame-print": { paymentText: MONTHLY_PAYMENT, deliveryMode: DEFAULT_DELIVERY_MODE },
  "ad-production": {
    paymentText: DEFAULT_PAYMENT_TEXTS["ad-production"],
    deliveryDays: 7,
    deliveryMode: "送货至甲方指定地点",
    breachRate: DEFAULT_BREACH_RATE,
    dispute: "协商解决；协商不成，向甲方所在地人民法院提起诉讼。",
  },
  "year-frame": { paymentText: MONTHLY_PAYMENT, deliveryDays: DEFAULT_DELIVERY_DAYS },
};

type KindAndTemplate = Pick<BidContract, "kind" | "template">;

/** What the paper says where the contract leaves a term empty. A term that is missing here is not printed at all. */
export const printedTerms = ({ kind, template }: KindAndTemplate): Partial<ContractTerms> =>
  kind === "supplement" ? {} : PRINTED_TERMS[findContractTemplate(template).key];

type ContractFact =
  | "contractNo"
  | "planNo"
  | "signPlace"
  | "signDate"
  | "partyALeader"
  | "partyAAddress"
  | "partyAPhone"
  | "periodFrom"
  | "periodTo";

/**
 * A supplement has its own row because it keeps the template of its base. One made for
 * "year-frame" therefore shows no period, although its template does.
 */
const PRINTED_FACTS: Readonly<Record<ContractTemplateKey | "supplement", readonly ContractFact[]>> = {
  "gov-print": ["contractNo", "planNo", "signPlace", "signDate", "partyALeader", "partyAAddress", "partyAPhone"],
  "frame-print": ["partyALeader", "periodFrom", "periodTo"],
  "ad-production": ["contractNo", "signPlace", "signDate", "partyALeader", "partyAAddress", "partyAPhone"],
  "year-frame": ["contractNo", "signPlace", "signDate", "partyALeader", "partyAPhone", "periodFrom", "periodTo"],
  supplement: ["contractNo", "signDate", "partyALeader", "partyAPhone"],
};

/** Whether the paper shows this of the contract. */
export const isFactPrinted = ({ kind, template }: KindAndTemplate, fact: ContractFact) =>
  PRINTED_FACTS[kind === "supplement" ? kind : findContractTemplate(template).key].includes(fact);

/** The last day of a period that begins on the first of a month: of that month, and of a whole year for what is yearly. */
const usualEnd = (template: ContractTemplateKey, firstDay: DateText): DateText => {
  // Counting 31 days for each month overshoots a little, and `monthStart` takes the surplus away
  // again. From 2025-02-01, 31 days lead to 4 March, back to 1 March, and one day less is 28
  // February. For a year, 372 days lead to 2026-02-08, then 1 February, then 2026-01-31. This
  // relies on `firstDay` being the first of its month: from 30 January, 31 days would already
  // reach March.
  const months = template === "year-frame" ? 12 : 1;
  return addDays(monthStart(addDays(firstDay, months * 31)), -1);
};

/**
 * Title, number and party A's details start empty on purpose: `contractTitle` and `resolvePartyA`
 * fill such gaps when they are asked. Only the payment text and the end of the period depend on
 * the template here. `amountYuan` may start at 0 because `useSlotAmount` takes the total from the
 * quote as long as there is one.
 */
export function newBidContract(
  pkg: BidPackage,
  template: ContractTemplateKey = DEFAULT_CONTRACT_TEMPLATE,
): BidContract {
  const { bidDate, projectNo } = pkg;
  const today = todayDate();
  // The period needs a real date to count from, so a `bidDate` that does not parse gives way to
  // today.
  const firstDay = monthStart(parseDate(bidDate) ? bidDate : today);
  return {
    kind: "main",
    template,
    slotIndex: 0,
    title: "",
    contractNo: "",
    planNo: projectNo,
    signPlace: "",
    signDate: bidDate || today,
    partyALeader: "",
    partyAAddress: "",
    partyAPhone: "",
    deliveryDays: DEFAULT_DELIVERY_DAYS,
    paymentText: defaultPaymentText(template),
    breachRate: DEFAULT_BREACH_RATE,
    dispute: DEFAULT_DISPUTE_TEXT,
    periodFrom: firstDay,
    periodTo: usualEnd(template, firstDay),
    deliveryMode: DEFAULT_DELIVERY_MODE,
    useSlotAmount: true,
    amountYuan: 0,
    note: "",
  };
}

/** An agreement that changes the base contract. Its amount is the caller's to set: it knows the prices being typed. */
export function newSupplementContract(pkg: BidPackage, base: BidContract): BidContract {
  const baseNo = trimmed(base.contractNo);
  // With base number "N1" and count 2 this gives "补充协议（N1 第 2 号）" and "N1-补2". Without a base
  // number the contract number stays empty instead of becoming a bare suffix.
  const numbered = (count: number) => ({
    title: `补充协议（${baseNo || contractTemplateLabel(base.template)} 第 ${count} 号）`,
    contractNo: baseNo && `${baseNo}-补${count}`,
  });
  // Main contracts are compared as well, so a supplement cannot take a title or number that one of
  // them bears.
  const others = packageContracts(pkg);
  // An empty number is never a clash, or the second supplement to an unnumbered contract would
  // find every count taken and the search below would not end.
  const isTaken = ({ title, contractNo }: ReturnType<typeof numbered>) =>
    others.some((other) => other.title === title || (contractNo !== "" && trimmed(other.contractNo) === contractNo));
  let count = supplementCount(pkg) + 1;
  // One of the earlier ones may have been deleted.
  while (isTaken(numbered(count))) count += 1;
  // Order matters: the title, number and kind given after the spread replace those of a new main
  // contract. The slot is taken over so that party B is the same as in the base contract.
  return {
    ...newBidContract(pkg, base.template),
    ...numbered(count),
    kind: "supplement",
    slotIndex: base.slotIndex,
    baseNo,
    useSlotAmount: false,
    changeText: "",
  };
}

/** The contract on another template. Texts that nobody has changed give way to those of the new one. */
export function switchContractTemplate(contract: BidContract, template: ContractTemplateKey): BidContract {
  // The same object comes back when nothing changes; otherwise a copy is changed and the given
  // contract stays as it was.
  if (template === contract.template) return contract;
  const { paymentText, dispute, deliveryMode, periodFrom, periodTo } = contract;
  const switched = { ...contract, template };
  // The end moves only if it is exactly what the old template would have set. An empty start has
  // no usual end, so it is left alone.
  if (periodFrom && periodTo === usualEnd(contract.template, periodFrom)) {
    switched.periodTo = usualEnd(template, periodFrom);
  }
  // The comparison is exact, so even a small edit counts as typed text and survives.
  if (paymentText === defaultPaymentText(contract.template)) switched.paymentText = defaultPaymentText(template);
  // The default dispute text belongs to "gov-print". On leaving it the unchanged text is emptied,
  // which lets the new template's own wording print if it has one; on entering it an empty field
  // is filled. Between two other templates an empty field stays empty.
  if (contract.template === "gov-print") {
    if (dispute === DEFAULT_DISPUTE_TEXT) switched.dispute = "";
  } else if (!trimmed(dispute)) {
    switched.dispute = template === "gov-print" ? DEFAULT_DISPUTE_TEXT : "";
  }
  // The delivery mode goes the other way round: "gov-print" has no printed delivery mode, so the
  // default is cleared on entry, and an empty field is filled for other templates. A mode that
  // somebody typed is kept in both cases.
  if (template === "gov-print") {
    if (trimmed(deliveryMode) === DEFAULT_DELIVERY_MODE) switched.deliveryMode = "";
  } else if (!trimmed(deliveryMode)) {
    switched.deliveryMode = DEFAULT_DELIVERY_MODE;
  }
  return switched;
}

/** Older packages hold a single one. */
export function packageContracts({ contracts, contract }: Pick<BidPackage, "contracts" | "contract">): BidContract[] {
  // An empty list falls through to the single contract. The list returned is the package's own, so
  // callers must not sort or change it in place.
  if (contracts?.length) return contracts;
  return contract ? [contract] : [];
}

export const mainContract = (pkg: BidPackage) => packageContracts(pkg).find(({ kind }) => kind === "main");

export const supplementCount = (pkg: BidPackage) =>
  packageContracts(pkg).filter(({ kind }) => kind === "supplement").length;

/**
 * An index past the end, as after a slot was removed, falls back to the first slot. Only a package
 * without slots gives undefined.
 */
const slotOf = ({ quotes }: BidPackage, { slotIndex }: BidContract) => quotes[slotIndex] ?? quotes[0];

/** Party B. */
export function contractSubject(pkg: BidPackage, contract: BidContract, subjects: readonly BidSubject[]) {
  const slot = slotOf(pkg, contract);
  return slot && slotSubject(slot, subjects);
}

/** The quote that gives the contract its lines. */
export function contractQuote(pkg: BidPackage, contract: BidContract, quotes: readonly Quote[]) {
  // Undefined when there is no slot, when the slot has no quote, or when its quote is not in the
  // list; `contractAmount` then uses the typed amount.
  const quoteId = slotOf(pkg, contract)?.quoteId;
  return quoteId ? quotes.find(({ id }) => id === quoteId) : undefined;
}

export interface ContractParty {
  name: string;
  leader: string;
  address: string;
  phone: string;
  /** Of party B alone. */
  bank: string;
  account: string;
}

/** The purchaser. What the contract leaves empty comes from the customer that the package is linked with. */
export function resolvePartyA(
  { customerId, purchaserName }: Pick<BidPackage, "customerId" | "purchaserName">,
  { partyALeader, partyAAddress, partyAPhone }: Pick<BidContract, "partyALeader" | "partyAAddress" | "partyAPhone">,
  customers: readonly Customer[],
): ContractParty {
  const customer = customerId ? customers.find(({ id }) => id === customerId) : undefined;
  // What was typed wins over the customer's record field by field, so one party may mix both. For
  // the name, the customer's invoice title comes before the plain name.
  return {
    name: trimmed(purchaserName) || trimmed(customer?.invoiceTitle) || trimmed(customer?.name),
    leader: trimmed(partyALeader) || trimmed(customer?.contact),
    address: trimmed(partyAAddress) || trimmed(customer?.address),
    phone: trimmed(partyAPhone) || trimmed(customer?.phone),
    bank: "",
    account: "",
  };
}

/**
 * An unknown subject gives a party of empty texts, not undefined, so papers can print it without a
 * check.
 */
export const resolvePartyB = (subject: BidSubject | undefined): ContractParty => ({
  name: trimmed(subject?.legalName) || trimmed(subject?.name),
  leader: trimmed(subject?.legalPerson),
  address: trimmed(subject?.address),
  phone: trimmed(subject?.phone) || trimmed(subject?.contactPhone),
  bank: `${trimmed(subject?.bankName)} ${trimmed(subject?.bankBranch)}`.trim(),
  account: trimmed(subject?.bankAccount),
});

/**
 * A typed title wins. A supplement is named before the template is looked at, because it carries
 * its base's template and would otherwise get the title of a main contract.
 */
export function contractTitle({ purchaserName, projectName }: BidPackage, contract: BidContract): string {
  const own = trimmed(contract.title);
  if (own) return own;
  if (contract.kind === "supplement") return "补充协议";
  if (contract.template === "gov-print") {
    return `${trimmed(purchaserName) || trimmed(projectName) || "采购人"}印刷服务定点服务采购合同`;
  }
  return isContractTemplate(contract.template) ? contractTemplateLabel(contract.template) : "打印复印装订合同";
}

/**
 * The typed amount also serves when the quote should be used but is missing. Either way the result
 * is rounded as money.
 */
export const contractAmount = (
  { useSlotAmount, amountYuan }: Pick<BidContract, "useSlotAmount" | "amountYuan">,
  quote: Pick<Quote, "totalAmount"> | undefined,
): Money => roundMoney(useSlotAmount && quote ? quote.totalAmount : amountYuan);

/** Without its ending. */
export function contractFilename({ projectName, bidDate }: BidPackage, contract: BidContract): string {
  // The kind is checked first, as a supplement's template would give the name of the base
  // contract's kind.
  const kind = contract.kind === "supplement" ? "补充协议" : findContractTemplate(contract.template).short;
  return `${fileNamePart(projectName) || "项目"}-${kind}-${contract.signDate || bidDate || ""}`;
}
