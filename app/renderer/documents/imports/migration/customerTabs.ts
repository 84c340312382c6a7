import { trimmed } from "../../../core/basics/texts";
import type { Customer } from "../../../core/records/customer";
import { autoMapColumns } from "./columns";
import type { ImportTable } from "./importTable";
import { IMPORT_KINDS, type ImportField } from "./kinds";

// Many shops keep a sheet for each customer, with the name on its tab alone.

/** Tabs that say when, what or how was sold, or what was no sale at all. */
const NO_CUSTOMER =
  /^(?:sheet|工作表|[\d\s一二三四五六七八九十年月日号份第季度周旬上中下半初底至到~.·/_()（）-]|打[印字]|复印|图文|文印|广告|喷绘|写真|印刷|装订|胶装|设计|制作|名片|标书|数码|门市|零售|批发|外协|现金|微信|支付宝|转[账帐]|月结|挂[账帐]|欠款|[已未]|[收付结清]|其[他它]|全部|所有|新|老|旧|客户|业务|[类部组店])+$|收入|支出|费用|开[支销]|工资|报价|进货|采购|作废|停用|模板|备份|(?:明细|订单|流水|汇总|合计|统计|总计|结算|往来|记录|数据|销售|营业|出货|送货|[表单账帐]|\(\d+\))$/i;

/** Such a name is surely that of a customer. */
const UNIT =
  /.(?:公司|集团|[小中大]学|[一二三四五六七八九十][小中]|学[校院]|幼儿园|医院|饭[店馆]|[酒宾旅]馆|酒店|餐厅|超市|药[店房]|银行|工厂|中心|工作室|事务所|社区|[村居]委会|物业|[^\s]局|政府)$/;

/** 华信地产 对账 above such a sheet says so too. */
const isStatement = ({ sheetName, title = "" }: ImportTable) =>
  title.includes(sheetName.trim()) && /对[账帐]|[账帐]单|往来|结[算账帐]|月结/.test(title);

/** Whether the sheet tells of sales with their days and sums, but not to whom. */
function lacksCustomer({ headers }: ImportTable): boolean {
  const { businessDate, customerName, ...others } = autoMapColumns(headers, IMPORT_KINDS.orders.fields);
  const has = (...keys: string[]) => keys.some((key) => others[key] !== undefined);
  const isSales = has("itemName", "projectName", "taskName") && has("amount", "totalAmount", "price", "unpaid");
  return isSales && businessDate !== undefined && customerName === undefined;
}

/**
 * The sheets with a column for the customer on their tabs. Those of a book may just as well be its clerks or kinds of work:
 * one of them has to be a customer for sure.
 */
export function nameCustomersByTab(
  tables: readonly ImportTable[],
  fields: readonly ImportField[],
  customers: readonly Pick<Customer, "name">[],
): readonly ImportTable[] {
  if (fields.every(({ key }) => key !== "itemName")) return tables;
  const named = tables.filter((table) => !NO_CUSTOMER.test(table.sheetName.trim()) && lacksCustomer(table));
  const known = new Set(customers.map(({ name }) => trimmed(name)));
  const isCustomer = ({ sheetName }: ImportTable) => UNIT.test(sheetName.trim()) || known.has(sheetName.trim());
  const isSure = named.some((table) => isStatement(table) || (tables.length > 1 && isCustomer(table)));
  return isSure ? tables.map((table) => (named.includes(table) ? withCustomer(table) : table)) : tables;
}

function withCustomer(table: ImportTable): ImportTable {
  const { headers, rows, values, sheetName } = table;
  const add = (list: typeof rows) =>
    list.map((row) => [...headers.map((_, column) => row[column] ?? ""), sheetName.trim()]);
  return {
    ...table,
    headers: [...headers, "客户名称"],
    rows: add(rows),
    ...(values && { values: add(values) }),
    isCustomerTab: true,
  };
}

/** What is told of it before anything is written; empty where the sheet names its customers, or another column was chosen. */
export function tellCustomerTabs(
  { isCustomerTab, sheetName, headers }: ImportTable,
  { customerName }: Readonly<Record<string, number>>,
): string {
  if (!isCustomerTab || customerName !== headers.length - 1) return "";
  const names = sheetName.split("、");
  const more = names.length > 5 ? ` 等 ${names.length} 个` : "";
  return `表里没有客户列，已把工作表名当作客户：${names.slice(0, 5).join("、")}${more}。不对的话，请在表格里加一列「客户名称」再导入`;
}

/** What to do where the orders of a sheet name no customer. */
export function tellMissingCustomer(table: ImportTable): string {
  const { sheetName, alike = [] } = table;
  const mayBeCustomer = alike.length > 0 && lacksCustomer(table) && !NO_CUSTOMER.test(sheetName.trim());
  return mayBeCustomer
    ? `一位客户一张工作表的，请先把「${sheetName}」加到「客户档案」，再选一次这个文件；不是的，请在表格里加一列「客户名称」`
    : "请在表格里加一列「客户名称」，不记名的写「散客」";
}
