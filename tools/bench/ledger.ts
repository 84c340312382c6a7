// A large shop's ledger, the same at every run: what lists and searches must answer on without a pause.
import { addDays } from "../../app/renderer/core/basics/dates";
import { roundMoney } from "../../app/renderer/core/basics/numbers";
import { computeOrderItem, openAmount, orderTotals } from "../../app/renderer/core/orderMath";
import type { Customer } from "../../app/renderer/core/records/customer";
import type { Account } from "../../app/renderer/core/records/money";
import type { Order } from "../../app/renderer/core/records/order";
import type { Product } from "../../app/renderer/core/records/product";
import { customer } from "../../app/renderer/core/records/samples/customer";
import { account } from "../../app/renderer/core/records/samples/money";
import { order, orderItem, payment } from "../../app/renderer/core/records/samples/order";
import { PRODUCT_CATEGORIES } from "../../app/renderer/core/vocabulary";

export interface Ledger {
  orders: Order[];
  customers: Customer[];
  products: Product[];
  accounts: Account[];
}

const AT = "2025-01-01 09:00:00";
const SURNAMES = "王李张刘陈杨黄赵吴周徐孙马朱胡郭何林高罗";
const PLACES = "东方华美新城蓝天金桥星光远洋明珠绿地长江宏图";
const TRADES = ["设计院", "建筑公司", "装饰公司", "学校", "医院", "广告公司", "律师事务所", "物业公司"];

/** A small linear generator: the figures must not depend on the run. */
function numbers(seed: number): (below: number) => number {
  let state = seed;
  return (below) => {
    state = (state * 1_103_515_245 + 12_345) % 2_147_483_648;
    return Math.floor((state / 2_147_483_648) * below);
  };
}

const pick = <Item>(items: ArrayLike<Item>, index: number): Item => items[index % items.length] as Item;

export function makeLedger({ orders = 20_000, customers = 5_000, products = 2_000, lines = 4 } = {}): Ledger {
  const next = numbers(7);
  const accounts = ["现金抽屉", "微信零钱", "支付宝", "对公账户"].map((name, index) =>
    account({ id: `acc_${index}`, name, sortOrder: index + 1 }),
  );
  const customerList = Array.from({ length: customers }, (_, index) =>
    customer({
      id: `cus_${index}`,
      name: `${pick(PLACES, next(100))}${pick(PLACES, next(100))}${pick(TRADES, index)}${index}`,
      contact: `${pick(SURNAMES, next(100))}${pick(PLACES, next(100))}`,
      phone: `138${String(index).padStart(8, "0")}`,
      creditLimit: next(3) * 5000,
    }),
  );
  const productList = Array.from(
    { length: products },
    (_, index): Product => ({
      id: `prd_${index}`,
      code: `2535${String(index).padStart(4, "0")}`,
      name: `${pick(PRODUCT_CATEGORIES, index)} ${pick(["A3", "A4", "铜版纸", "背胶", "展板"], next(100))} ${index}`,
      category: pick(PRODUCT_CATEGORIES, index),
      spec: "",
      unit: "张",
      cost: roundMoney(0.05 + next(500) / 100),
      price: roundMoney(0.1 + next(2000) / 100),
      perfType: "none",
      perfValue: 0,
      stock: next(1000),
      active: true,
      remark: "",
      createdAt: AT,
      updatedAt: AT,
    }),
  );
  const orderList = Array.from({ length: orders }, (_, index) => {
    const buyer = pick(customerList, next(customers));
    const items = Array.from({ length: lines }, () => {
      const { id, name, category, unit, price, cost } = pick(productList, next(products));
      return computeOrderItem(
        orderItem({ productId: id, name, category, unit, price, cost, copies: 1 + next(20), qtyPerCopy: 1 + next(50) }),
      );
    });
    const { totalAmount, grossAmount, costAmount } = orderTotals(items);
    const receivedAmount = next(5) === 0 ? 0 : totalAmount;
    const accountId = pick(accounts, next(4)).id;
    const date = addDays("2025-01-01", Math.floor((index * 700) / orders));
    const unpaidAmount = openAmount({ totalAmount, receivedAmount });
    return order({
      id: `ord_${index}`,
      code: `GD${date.slice(2).replaceAll("-", "")}${String(index % 10_000).padStart(4, "0")}`,
      customerId: buyer.id,
      customerName: buyer.name,
      items,
      grossAmount,
      costAmount,
      totalAmount,
      receivedAmount,
      unpaidAmount,
      status: unpaidAmount > 0 ? "unpaid" : "paid",
      accountId,
      businessDate: `${date} 10:00`,
      createdAt: `${date} 10:00:00`,
      updatedAt: `${date} 10:00:00`,
      payments: receivedAmount > 0 ? [payment({ amount: receivedAmount, accountId })] : [],
    });
  });
  return { orders: orderList, customers: customerList, products: productList, accounts };
}
