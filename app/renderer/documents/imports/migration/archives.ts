import { newId } from "../../../core/basics/ids";
import { formatFixed, roundMoney } from "../../../core/basics/numbers";
import { newCustomer } from "../../../core/customers";
import { isNamesake } from "../../../core/namesakes";
import type { Customer } from "../../../core/records/customer";
import { findRenamed } from "../../../core/renamed";
import { DEFAULT_CREDIT_DAYS } from "../../../core/statistics";
import { WALK_IN } from "../../../core/vocabulary";
import {
  isDayCell,
  parseCustomerLevel,
  parseFlag,
  readCredit,
  readCreditTerm,
  readDiscountRate,
  readSheetNumber,
  splitContact,
  unitOfPrice,
} from "../../importCells";
import { createUniqueCodes, keyOf, keysOf } from "./cells";
import { createNamesBefore, MADE_FOR_NAME } from "./customerFinder";
import { listOf, type RowParser } from "./preview";
import { watchUnreadBalances } from "./unreadMoney";

// Customers, products and suppliers. None replaces one that the shop has.

/** Hardly anybody pays less of the price: such a figure often tells what is taken off. */
const LOWEST_RATE = 50;

type NamedLine = Pick<Customer, "name" | "phone" | "contact">;

/** Customers by name, and of one name by phone. */
function createNamesakes(customers: readonly NamedLine[]) {
  const byName = new Map<string, NamedLine[]>();
  const namesakesOf = (name: string) => byName.get(keyOf(name)) ?? [];
  const add = (line: NamedLine) => void byName.set(keyOf(line.name), [...namesakesOf(line.name), line]);
  customers.forEach(add);
  return {
    add,
    hasName: (name: string) => keyOf(name) !== "" && namesakesOf(name).length > 0,
    has: (line: NamedLine) => namesakesOf(line.name).some((known) => !isNamesake(known, line)),
  };
}

export const parseCustomers: RowParser = function* (build) {
  const { preview, rows, context, now, today, fail, skip, warn } = build;
  const balances = watchUnreadBalances(build);
  const { customers, stats } = preview;
  const stored = createNamesakes(context.customers);
  const bare = keysOf(context.customers.filter(({ remark }) => remark === MADE_FOR_NAME).map(({ name }) => name));
  const codes = createUniqueCodes(context.customers.map(({ code }) => code));
  const seen = createNamesakes([]);
  const findNewName = createNamesBefore(context);
  for (const row of rows) {
    yield;
    const emptiness = row.findEmptiness();
    if (!emptiness) balances.look(row);
    const name = row.text("name");
    const line = { name, ...splitContact(row.text("contact"), row.text("phone")) };
    const renamed = stored.hasName(name) ? undefined : findNewName(name);
    if (emptiness) skip(row, emptiness);
    else if (name === "") fail(row, "没有客户名称，已跳过");
    else if (name === WALK_IN) skip(row, "散客不用建档，已跳过");
    else if (renamed) skip(row, `客户「${name}」现在叫「${renamed.name.trim()}」，跳过（不覆盖原档案）`);
    else if (seen.has(line)) skip(row, `客户「${name}」在文件内重复，已跳过`);
    else if (stored.has(line)) skip(row, `客户「${name}」已存在，跳过（不覆盖原档案）`);
    else {
      if (stored.hasName(name) || seen.hasName(name)) {
        const advice = "应收账款会按名称合在一起，建议写入后改个能区分的名称";
        warn(row, `客户「${name}」和同名客户的电话不同，按另一位客户建档；${advice}`);
      }
      const rate = readDiscountRate(row.value("discountRate"), roundMoney);
      if (rate === undefined) warn(row, `折扣「${row.text("discountRate")}」无法识别，按不打折处理`);
      else if (rate < LOWEST_RATE) {
        const meant = `如果是优惠 ${rate}%，请写成 ${100 - rate}`;
        warn(row, `折扣「${row.text("discountRate")}」会按原价的 ${rate}% 收，请核对；${meant}`);
      }
      const limit = readSheetNumber(row.value("creditLimit"));
      if (limit === undefined) warn(row, `信用额度「${row.text("creditLimit")}」无法识别，按不限额度处理，请核对`);
      const credit = row.text("creditCustomer");
      // 月结45天 says both.
      const term = row.text("creditDays") || (/天|结$/.test(credit) ? credit : "");
      const isDay = isDayCell(row.value("creditDays"), term);
      const days = isDay ? undefined : (row.numberOrNone("creditDays") ?? readCreditTerm(term));
      if (term && days === undefined) warn(row, `账期「${term}」无法识别，按 ${DEFAULT_CREDIT_DAYS} 天处理`);
      customers.push({
        ...newCustomer(),
        code: codes.unique(row.text("code")) || codes.next("KH", today, customers.length),
        ...line,
        level: parseCustomerLevel(row.text("level")),
        discountRate: rate ?? 100,
        creditLimit: Math.max(0, limit ?? 0),
        ...(days !== undefined && { creditDays: Math.max(0, Math.round(days)) }),
        creditCustomer: credit ? readCredit(credit) : /^(?:月结|挂账|赊账)/.test(row.text("level") || term),
        group: row.text("group"),
        tags: row
          .text("tags")
          .split(/[,，、;/]/)
          .map((tag) => tag.trim())
          .filter(Boolean),
        address: row.text("address"),
        invoiceTitle: row.text("invoiceTitle") || name,
        taxNo: row.text("taxNo"),
        active: parseFlag(row.text("active"), true),
        remark: row.text("remark"),
        createdAt: now,
        updatedAt: now,
        importSource: preview.sourceName,
      });
      stats.created++;
    }
    seen.add(line);
  }
  preview.warnings.unshift(...balances.tell());
  const known = [...bare].filter((key) => seen.hasName(key)).length;
  if (known === 0) return;
  const how = "要补上这张表里的电话、折扣和账期，请到「客户档案」页点「批量导入」";
  preview.warnings.unshift(`${known} 位客户的档案是导入单据时自动建的，只有名称和电话：${how}`);
};

export const parseProducts: RowParser = function* ({ preview, rows, context, mapping, now, today, fail, skip, warn }) {
  const { products, stats } = preview;
  const keyOfProduct = (name: string, spec: string) => `${keyOf(name)}|${keyOf(spec)}`;
  const stored = new Map(context.products.map((product) => [keyOfProduct(product.name, product.spec), product]));
  const taken = new Set(stored.keys());
  const repriced: string[] = [];
  const codes = createUniqueCodes(context.products.map(({ code }) => code));
  let above = "";
  let category = "";
  for (const row of rows) {
    yield;
    const emptiness = row.findEmptiness();
    const spec = row.text("spec");
    // Beside its further specifications a name may be left out.
    const name = row.text("name") || (spec && above);
    if (!emptiness) above = name;
    // Many lists name it beside the first goods of each group only; where goods have codes, a blank one is none.
    category = row.text("category") || (row.text("code") ? "" : category);
    const key = keyOfProduct(name, spec);
    if (emptiness) skip(row, emptiness);
    else if (name === "") fail(row, "没有货品名称，已跳过");
    else if (taken.has(key)) {
      skip(row, `货品「${name}」同规格已存在，跳过（不覆盖原档案）`);
      const [price, written] = [stored.get(key)?.price, row.numberOrNone("price")];
      if (price !== undefined && written && written !== price) {
        repriced.push(`${name}${spec && ` ${spec}`} 店里 ${formatFixed(price)}、表里 ${formatFixed(written)}`);
      }
    } else {
      taken.add(key);
      if (mapping.price !== undefined && ["price", "cost", "unit", "spec"].every((each) => row.text(each) === "")) {
        warn(row, `「${name}」只有名称，售价按 0 导入；如果是分类标题，请从表格里删掉`);
      }
      products.push({
        id: newId("prd"),
        code: codes.unique(row.text("code")) || codes.next("HP", today, products.length),
        name,
        category: category || "其他服务",
        spec,
        unit: row.text("unit") || unitOfPrice(row.text("price")) || "个",
        cost: row.amount("cost"),
        price: row.amount("price"),
        perfType: "none",
        perfValue: 0,
        stock: row.number("stock"),
        active: true,
        remark: row.text("remark"),
        createdAt: now,
        updatedAt: now,
        importSource: preview.sourceName,
      });
      stats.created++;
    }
  }
  if (repriced.length > 0) {
    preview.warnings.unshift(
      `${repriced.length} 种货品的售价和店里不同，没有改；要改的，请到「货品管理」修改：${listOf(repriced)}`,
    );
  }
  if (mapping.price === undefined && stats.created > 0) {
    preview.warnings.unshift("没有认出「显示价格」列：本批货品的售价都会是 0");
  }
};

export const parseSuppliers: RowParser = function* (build) {
  const { preview, rows, context, now, fail, skip } = build;
  const balances = watchUnreadBalances(build);
  const { suppliers, stats } = preview;
  const taken = keysOf(context.suppliers.map(({ name }) => name));
  const findNewName = findRenamed(
    context.suppliers,
    context.purchases.map(({ supplierId, supplierName }) => [supplierId, supplierName]),
  );
  for (const row of rows) {
    yield;
    const emptiness = row.findEmptiness();
    if (!emptiness) balances.look(row);
    const name = row.text("name");
    const renamed = findNewName(name);
    if (emptiness) skip(row, emptiness);
    else if (name === "") fail(row, "没有供货商名称，已跳过");
    else if (renamed) skip(row, `供货商「${name}」现在叫「${renamed.name.trim()}」，跳过`);
    else if (taken.has(keyOf(name))) skip(row, `供货商「${name}」已存在，跳过`);
    else {
      taken.add(keyOf(name));
      suppliers.push({
        id: newId("sup"),
        name,
        ...splitContact(row.text("contact"), row.text("phone")),
        address: row.text("address"),
        category: row.text("category"),
        remark: row.text("remark"),
        createdAt: now,
        updatedAt: now,
        importSource: preview.sourceName,
      });
      stats.created++;
    }
  }
  preview.warnings.unshift(...balances.tell());
};
