import type { Order } from "./records/order";

export type InvoiceFields = Pick<
  Order,
  | "invoiceStatus"
  | "invoiceNo"
  | "invoiceTitle"
  | "invoiceTaxNo"
  | "invoiceType"
  | "invoiceAmount"
  | "taxRate"
  | "invoiceDate"
>;

/** What an order without an invoice says of it. */
export const NO_INVOICE: InvoiceFields = {
  invoiceStatus: "none",
  invoiceNo: "",
  invoiceTitle: "",
  invoiceTaxNo: "",
  invoiceType: "",
  invoiceAmount: 0,
  taxRate: 0,
  invoiceDate: "",
};
