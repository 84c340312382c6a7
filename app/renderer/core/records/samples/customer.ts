import type { Customer, Prepay } from "../customer";
import { AT, OPERATOR } from "./common";

export const customer = (fields: Partial<Customer> = {}): Customer => ({
  id: "cus_1",
  code: "",
  name: "蓝天设计院",
  level: "normal",
  discountRate: 100,
  creditLimit: 0,
  creditDays: 30,
  creditCustomer: false,
  group: "",
  tags: [],
  contacts: [],
  contact: "",
  phone: "",
  address: "",
  invoiceTitle: "",
  taxNo: "",
  active: true,
  remark: "",
  createdAt: AT,
  updatedAt: AT,
  ...fields,
});

export const prepay = (fields: Partial<Prepay> = {}): Prepay => ({
  id: "pp_1",
  customerId: "cus_1",
  customerName: "蓝天设计院",
  kind: "recharge",
  amount: 0,
  accountId: "",
  payMethod: "微信",
  date: "2025-03-01",
  remark: "",
  ...OPERATOR,
  createdAt: AT,
  updatedAt: AT,
  ...fields,
});
