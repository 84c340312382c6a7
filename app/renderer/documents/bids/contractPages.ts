/*
 * Turns a stored contract into the pages of a document. Names, parties, lines, amount and terms
 * are first gathered into one content object, with gaps filled from the package, the quote or the
 * template; then the paper that belongs to the contract lays them out. The papers therefore need
 * no look at the package themselves.
 */
import { trimmed } from "../../core/basics/texts";
import type { BidContract, BidPackage, BidSubject } from "../../core/records/bids";
import type { Customer } from "../../core/records/customer";
import type { Quote } from "../../core/records/quote";
import type { BidDoc, BidDocPage } from "./bidDoc";
import { CONTRACT_PAPERS, supplement } from "./contractPapers";
import type { ContractContent } from "./contractParts";
import {
  type ContractTerms,
  contractAmount,
  contractFilename,
  contractTitle,
  findContractTemplate,
  printedTerms,
  resolvePartyA,
  resolvePartyB,
} from "./contracts";

export interface BidContractInput {
  pkg: BidPackage;
  contract: BidContract;
  /** Party B; missing when the entity was deleted. */
  subject: BidSubject | undefined;
  /** The quote that gives the lines; missing until the package was saved. */
  quote: Quote | undefined;
  customers: readonly Customer[];
}

export const buildContractDoc = (input: BidContractInput): BidDoc => ({
  filename: contractFilename(input.pkg, input.contract),
  pages: buildContractPages(input),
});

export function buildContractPages({ pkg, contract, subject, quote, customers }: BidContractInput): BidDocPage[] {
  // Without a date of its own the contract takes the bid's, and without a quote its table has no
  // lines.
  const content: ContractContent = {
    contract,
    name: contractTitle(pkg, contract),
    signDate: contract.signDate || pkg.bidDate || "",
    a: resolvePartyA(pkg, contract, customers),
    b: resolvePartyB(subject),
    items: quote?.items ?? [],
    amount: contractAmount(contract, quote),
    terms: termsOf(contract),
  };
  // The kind decides first: a supplement has one paper whatever its template, which there only
  // names the original contract.
  const build =
    contract.kind === "supplement" ? supplement : CONTRACT_PAPERS[findContractTemplate(contract.template).key];
  const entry = contract.kind === "supplement" ? "补充协议" : content.name;
  // Only the first sheet carries the name; later ones have no `entry` at all.
  return build(content).map((blocks, index) => ({ role: "contract", ...(index === 0 && { entry }), blocks }));
}

/** What the contract says, or the template where it says nothing. */
function termsOf(contract: BidContract): ContractTerms {
  // These defaults apply where a template leaves a term out.
  const {
    paymentText = "",
    deliveryDays = 0,
    deliveryMode = "",
    breachRate = 0,
    dispute = "",
  } = printedTerms(contract);
  // Blank text and numbers of 0 or less count as not filled in: 0 days take the template's figure,
  // 5 stay 5.
  return {
    paymentText: trimmed(contract.paymentText) || paymentText,
    deliveryDays: contract.deliveryDays > 0 ? contract.deliveryDays : deliveryDays,
    deliveryMode: trimmed(contract.deliveryMode) || deliveryMode,
    breachRate: contract.breachRate > 0 ? contract.breachRate : breachRate,
    dispute: trimmed(contract.dispute) || dispute,
  };
}
