import { todayDate } from "../../core/basics/dates";
import { discountLabel, formatFixed, roundMoney } from "../../core/basics/numbers";
import type { ShownSums } from "../../core/figureRights";
import type { DayBounds } from "../../core/periods";
import { describeCaps, describeLastLogin } from "../../core/permissions";
import type { AuditEntry } from "../../core/records/audit";
import type { Money } from "../../core/records/common";
import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import type { Supplier } from "../../core/records/purchasing";
import type { Settings } from "../../core/records/settings";
import type { User } from "../../core/records/user";
import type { OperatorTotal } from "../../core/statistics";
import {
  AUDIT_ACTION_LABELS,
  AUDIT_ENTITY_LABELS,
  CUSTOMER_LEVEL_LABELS,
  labelOf,
  PERFORMANCE_LABELS,
} from "../../core/vocabulary";
import { exportWorkbook } from "../exportWorkbook";
import { type Column, exportFileName, label, listSheet, onlyIf, sum } from "./list";

const activeText = ({ active }: { active: boolean }) => (active ? "启用" : "停用");

const marginRate = ({ price, cost }: Product) =>
  price > 0 ? `${formatFixed(((price - cost) / price) * 100, 1)}%` : "-";

const productColumns = (shown: ShownSums): Column<Product>[] => [
  ["货品编号", 14, (product) => product.code],
  ["货品名称", 26, (product) => product.name],
  ["分类", 12, (product) => product.category],
  ["规格", 16, (product) => product.spec],
  ["计量单位", 10, (product) => product.unit],
  ...onlyIf<Product>(shown.cost, [["成本单价", 12, (product) => product.cost]]),
  ...onlyIf<Product>(shown.profit, [
    ["毛利", 10, (product) => roundMoney(product.price - product.cost)],
    ["毛利率", 10, marginRate],
  ]),
  ["显示价格", 12, (product) => product.price],
  ...onlyIf<Product>(shown.performance, [
    ["绩效方式", 14, (product) => labelOf(PERFORMANCE_LABELS, product.perfType, PERFORMANCE_LABELS.none)],
    ["绩效值", 10, ({ perfType, perfValue }) => (perfType === "rate" ? `${perfValue}%` : perfValue)],
  ]),
  ["库存", 10, (product) => product.stock],
  ["状态", 8, activeText],
  ["备注", 20, (product) => product.remark],
];

export const exportProductsExcel = (products: readonly Product[], settings: Settings, shown: ShownSums) =>
  exportWorkbook(
    [listSheet("货品档案", productColumns(shown), products)],
    exportFileName(settings, "货品档案", todayDate()),
  );

const customerColumns = (showCredit: boolean): Column<Customer>[] => [
  ["客户名称", 26, (customer) => customer.name],
  ["客户等级", 10, (customer) => labelOf(CUSTOMER_LEVEL_LABELS, customer.level)],
  ["联系人", 12, (customer) => customer.contact],
  ["联系电话", 16, (customer) => customer.phone],
  ["地址", 30, (customer) => customer.address],
  ["开票抬头", 26, (customer) => customer.invoiceTitle],
  ["纳税人识别号", 22, (customer) => customer.taxNo],
  ...onlyIf<Customer>(showCredit, [
    ["协议折扣", 10, (customer) => discountLabel(customer.discountRate)],
    ["信用额度", 12, (customer) => customer.creditLimit],
    ["账期(天)", 10, (customer) => customer.creditDays],
  ]),
  ["状态", 8, activeText],
  ["备注", 20, (customer) => customer.remark],
  // Behind the others, which keep their places: without these, a customer who is brought in again would have lost them.
  ["分组", 12, (customer) => customer.group ?? ""],
  ["标签", 16, (customer) => (customer.tags ?? []).join("、")],
  ...onlyIf<Customer>(showCredit, [["挂账客户", 10, (customer) => (customer.creditCustomer ? "是" : "否")]]),
];

/** What the orders of a customer come to, and what is left of the money that was paid in in advance. */
export interface CustomerMoney {
  customer: Pick<Customer, "name">;
  stat: { amount: Money; unpaid: Money };
  prepaid: Money;
}

interface ShownCustomerMoney {
  showsRevenue: boolean;
  showsDebt: boolean;
}

const customerMoneyColumns = ({ showsRevenue, showsDebt }: ShownCustomerMoney): Column<CustomerMoney>[] => [
  ["客户名称", 26, ({ customer }) => customer.name, label("合计")],
  ...onlyIf<CustomerMoney>(showsRevenue, [["累计应收", 14, ({ stat }) => stat.amount, sum]]),
  ...onlyIf<CustomerMoney>(showsDebt, [["未结金额", 14, ({ stat }) => stat.unpaid, sum]]),
  ["预存余额", 14, ({ prepaid }) => prepaid, sum],
];

/** The money has a sheet of its own: the first one can be brought in again as a list of customers. */
export const exportCustomersExcel = (
  customers: readonly Customer[],
  settings: Settings,
  showCredit: boolean,
  money?: ShownCustomerMoney & { lines: readonly CustomerMoney[] },
) =>
  exportWorkbook(
    [
      listSheet("客户档案", customerColumns(showCredit), customers),
      ...(money ? [listSheet("欠款与预存", customerMoneyColumns(money), money.lines)] : []),
    ],
    exportFileName(settings, "客户档案", todayDate()),
  );

const SUPPLIER_COLUMNS: Column<Supplier>[] = [
  ["供货商名称", 26, (supplier) => supplier.name],
  ["联系人", 12, (supplier) => supplier.contact],
  ["联系电话", 16, (supplier) => supplier.phone],
  ["主营类别", 14, (supplier) => supplier.category],
  ["地址", 34, (supplier) => supplier.address],
  ["备注", 20, (supplier) => supplier.remark],
];

/** What was bought from a supplier, and what of it is still to be paid. */
export interface SupplierMoney {
  supplier: Supplier;
  stat: { amount: Money; unpaid: Money; overpaid: Money };
}

const SUPPLIER_MONEY_COLUMNS: Column<SupplierMoney>[] = [
  ["供货商名称", 26, ({ supplier }) => supplier.name, label("合计")],
  ["累计进货", 14, ({ stat }) => stat.amount, sum],
  ["未付金额", 14, ({ stat }) => stat.unpaid, sum],
  ["多付待退", 14, ({ stat }) => stat.overpaid, sum],
];

export const exportSuppliersExcel = (
  suppliers: readonly Supplier[],
  settings: Settings,
  money: readonly SupplierMoney[],
) =>
  exportWorkbook(
    [listSheet("供货商", SUPPLIER_COLUMNS, suppliers), listSheet("进货欠款", SUPPLIER_MONEY_COLUMNS, money)],
    exportFileName(settings, "供货商", todayDate()),
  );

const USER_COLUMNS: Column<User>[] = [
  ["登录账号", 16, (user) => user.username],
  ["姓名", 12, (user) => user.name],
  ["角色", 10, (user) => (user.role === "owner" ? "管理员" : "员工")],
  ["入职时间", 12, (user) => user.hiredOn],
  ["可见权限", 30, (user) => describeCaps(user).full],
  ["状态", 8, activeText],
  ["备注", 20, (user) => user.remark],
  ["最近登录", 22, describeLastLogin],
];

export const exportUsersExcel = (users: readonly User[], settings: Settings) =>
  exportWorkbook([listSheet("员工账号", USER_COLUMNS, users)], exportFileName(settings, "员工账号", todayDate()));

const staffColumns = (showRevenue: boolean, hasRefunds: boolean): Column<OperatorTotal>[] => [
  ["员工", 16, (row) => row.name, label("合计")],
  ["单据数", 10, (row) => row.orders, sum],
  ...onlyIf<OperatorTotal>(showRevenue, [["营业额", 14, (row) => row.amount, sum]]),
  ["绩效合计", 14, (row) => row.perf, sum],
  ...onlyIf<OperatorTotal>(hasRefunds, [["其中已退款的", 14, (row) => row.perfBack, sum]]),
];

export const exportStaffPerformanceExcel = (
  rows: readonly OperatorTotal[],
  settings: Settings,
  period: DayBounds,
  showRevenue: boolean,
) =>
  exportWorkbook(
    [
      listSheet(
        "员工绩效",
        staffColumns(
          showRevenue,
          rows.some(({ perfBack }) => perfBack > 0),
        ),
        rows,
        { period },
      ),
    ],
    exportFileName(settings, "员工绩效", period),
  );

const AUDIT_COLUMNS: Column<AuditEntry>[] = [
  ["时间", 22, (entry) => entry.at],
  ["操作人", 10, (entry) => entry.userName],
  ["动作", 8, (entry) => AUDIT_ACTION_LABELS[entry.action]],
  ["对象类型", 12, (entry) => AUDIT_ENTITY_LABELS[entry.entity]],
  ["对象", 28, (entry) => entry.entityLabel],
  ["变更内容", 60, (entry) => entry.summary],
];

export const exportAuditLogExcel = (entries: readonly AuditEntry[], settings: Settings, period: DayBounds) =>
  exportWorkbook(
    [listSheet("操作日志", AUDIT_COLUMNS, entries, { period })],
    exportFileName(settings, "操作日志", period),
  );
