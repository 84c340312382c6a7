import type { Purchase, PurchaseItem, Supplier } from "../purchasing";
import { AT, OPERATOR } from "./common";

export const supplier = (fields: Partial<Supplier> = {}): Supplier => ({
  id: "sup_1",
  name: "华东纸业",
  contact: "",
  phone: "",
  address: "",
  category: "",
  remark: "",
  createdAt: AT,
  updatedAt: AT,
  ...fields,
});

export const purchaseItem = (fields: Partial<PurchaseItem> = {}): PurchaseItem => ({
  productId: "",
  name: "A4 复印纸",
  unit: "包",
  qty: 1,
  unitCost: 0,
  amount: 0,
  remark: "",
  ...fields,
});

export const purchase = (fields: Partial<Purchase> = {}): Purchase => ({
  id: "pur_1",
  code: "JH2503010001",
  supplierId: "sup_1",
  supplierName: "华东纸业",
  date: "2025-03-01",
  items: [],
  totalAmount: 0,
  paidAmount: 0,
  unpaidAmount: 0,
  payMethod: "微信",
  accountId: "",
  invoiceNo: "",
  ...OPERATOR,
  remark: "",
  createdAt: AT,
  updatedAt: AT,
  ...fields,
});
