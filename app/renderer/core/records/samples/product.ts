import type { Product } from "../product";
import { AT } from "./common";

export const product = (fields: Partial<Product> = {}): Product => ({
  id: "prd_1",
  code: "DY001",
  name: "黑白打印",
  category: "黑白打印",
  spec: "A4",
  unit: "张",
  cost: 0,
  price: 0,
  perfType: "none",
  perfValue: 0,
  stock: 0,
  active: true,
  remark: "",
  createdAt: AT,
  updatedAt: AT,
  ...fields,
});
