import type { DateText, DateTimeText, Money, SyncedRecord } from "./common";
import type { QuoteIssuer } from "./quote";

export type CertificateKind = "license" | "accountPermit" | "legalId" | "authorization" | "qualification" | "other";

export interface BidCertificate {
  id: string;
  kind: CertificateKind;
  no: string;
  imageId: string;
  /** Last day of validity; empty: no end. */
  validTo: DateText;
  issuedBy: string;
  remark: string;
}

/** A company that the shop lets quote under its own letterhead. */
export interface BidSubject extends SyncedRecord {
  name: string;
  legalName: string;
  creditCode: string;
  legalPerson: string;
  /** Sensitive: shown masked. */
  legalIdNo: string;
  address: string;
  phone: string;
  contact: string;
  contactPhone: string;
  bankName: string;
  bankBranch: string;
  /** Sensitive: shown masked. */
  bankAccount: string;
  certs: BidCertificate[];
  isDefault: boolean;
  active: boolean;
  remark: string;
  createdAt: DateTimeText;
  updatedAt: DateTimeText;
}

/** One of the up to three quotes of a package, with the letterhead taken when the package was created. */
export interface BidQuoteSlot {
  subjectId: string;
  /** Empty until the package is first saved in its editor. */
  quoteId: string;
  label: string;
  issuer: QuoteIssuer;
}

/** What the full document package holds. */
export interface BidExportOptions {
  cover: boolean;
  toc: boolean;
  certs: boolean;
  watermark: boolean;
  watermarkText: string;
  contract: boolean;
}

export interface BidPrintOptions {
  color: "color" | "mono";
  quality: "standard" | "high";
  numberPages: boolean;
  duplex: boolean;
  binding: boolean;
}

export type ContractTemplateKey = "gov-print" | "frame-print" | "ad-production" | "year-frame";

export interface BidContract {
  kind: "main" | "supplement";
  template: ContractTemplateKey;
  /** The slot whose entity is party B and whose quote gives the lines. */
  slotIndex: number;
  /** Empty: the automatic title. */
  title: string;
  contractNo: string;
  planNo: string;
  signPlace: string;
  signDate: DateText;
  partyALeader: string;
  partyAAddress: string;
  partyAPhone: string;
  deliveryDays: number;
  paymentText: string;
  /** Percent of the contract amount. */
  breachRate: number;
  dispute: string;
  periodFrom: DateText;
  periodTo: DateText;
  deliveryMode: string;
  useSlotAmount: boolean;
  /** Used while `useSlotAmount` is off. */
  amountYuan: Money;
  note: string;
  /** Supplements only: the main contract's number and the changes agreed. */
  baseNo?: string;
  changeText?: string;
}

/** One purchasing project with the quotes of up to three bidding entities. */
export interface BidPackage extends SyncedRecord {
  code: string;
  projectName: string;
  purchaserName: string;
  projectNo: string;
  bidDate: DateText;
  deadline: DateText;
  customerId: string;
  /** In slot order. */
  subjectIds: string[];
  quotes: BidQuoteSlot[];
  status: "draft" | "priced" | "exported";
  note: string;
  createdAt: DateTimeText;
  updatedAt: DateTimeText;
  exportOptions?: Partial<BidExportOptions>;
  printOptions?: Partial<BidPrintOptions>;
  contracts?: BidContract[];
  /** The form of older packages: read only while `contracts` is absent or empty. */
  contract?: BidContract;
}
