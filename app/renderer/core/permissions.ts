import { IS_LOCAL_EDITION } from "./edition";
import type { User } from "./records/user";
import { CAP_KEYS, type CapKey } from "./vocabulary";

/** What each capability opens, as the staff editor shows it. */
export const CAP_INFO: Record<CapKey, { label: string; hint: string }> = {
  viewRevenue: { label: "营业额与收入", hint: "首页与报表的营业额、今日与本月收入" },
  viewCost: { label: "成本与进货价", hint: "货品成本、进货单价、单据的成本合计" },
  viewProfit: {
    label: "毛利与净利润",
    hint: "毛利、毛利率、净利润、费用占比，以及客户的协议折扣与信用额度；利润还要店长到员工的电脑上关掉「利润金额默认遮罩」才显示",
  },
  viewPerformance: {
    label: "员工绩效与提成",
    hint: "开单页与单据里的员工绩效列、绩效合计、报表排行与导出（默认只给店长）",
  },
  viewReports: { label: "统计报表", hint: "整页经营分析报表" },
  viewPurchases: { label: "进货录入", hint: "供货商进货单与应付账款" },
  viewExpenses: { label: "日常支出", hint: "房租水电工资等费用的录入与查看" },
  viewIncomes: { label: "其他收入", hint: "废纸回收、废料出售等零星进账的登记与查看" },
  viewAccounts: { label: "资金账户", hint: "账户余额与收支流水" },
  viewInvoices: { label: "开票台账", hint: "开票状态与发票信息" },
  viewAudit: { label: "操作日志", hint: "谁改过哪张单、删过什么记录" },
  viewCustomers: { label: "客户档案（查看）", hint: "查看客户资料与联系方式、历史单据归集到客户档案" },
  manageCustomers: {
    label: "客户档案（新增与修改）",
    hint: "新增客户、编辑客户资料、批量导入、从历史单据建立档案、维护客户专属价（默认不给员工，由店长统一建档）；需同时打开「客户档案（查看）」",
  },
  viewReceivables: { label: "应收账款与对账单", hint: "账龄分析、客户对账单生成与催款分享；坏账核销只有店长能做" },
  manageProducts: {
    label: "货品档案与管理",
    hint: "货品的新增、改价、删除、批量导入与分组排序（货品里含成本与绩效提成，默认不给员工）",
  },
  managePrepay: {
    label: "客户预存（充值 / 退款）",
    hint: "客户预存充值、退款与预存流水查看；开单用预存抵扣不受此权限限制（默认只给店长）；需同时打开「客户档案（查看）」",
  },
  manageUsers: { label: "员工账号管理", hint: "新增、停用员工与重置密码" },
  manageSettings: { label: "店铺设置与数据管理", hint: "店铺名称/LOGO/联系方式、全量备份导出、自动备份设置（仅店长）" },
  manageBidDocs: {
    label: "三方报价与拟合同",
    hint: "投标主体库（证照 / 开户信息）、三家比价报价包、一键出包与拟合同；含身份证号与银行账号，默认只给店长",
  },
  deleteRecords: { label: "删除单据与档案", hint: "删除单据、货品、供货商等记录" },
};

/** Running the shop's accounts and settings stays with the owner. */
const OWNER_CAPS: readonly string[] = ["manageUsers", "manageSettings"] satisfies CapKey[];

/** What the owner may grant to staff. */
export const STAFF_GRANTABLE_CAPS = CAP_KEYS.filter((cap) => !OWNER_CAPS.includes(cap));

/** What a staff account may do whose own list is empty. */
export const DEFAULT_STAFF_CAPS: readonly CapKey[] = ["viewIncomes", "viewInvoices", "viewCustomers"];

export type PermissionSet = ReadonlySet<string>;

/** The list without what only owners may do. Keys of other versions stay. */
export const withoutOwnerCaps = <Cap extends string>(caps: readonly Cap[]) =>
  caps.filter((cap) => !OWNER_CAPS.includes(cap));

function staffCaps(user: Pick<User, "caps">): readonly string[] {
  const own = withoutOwnerCaps(user.caps ?? []);
  return own.length > 0 ? own : DEFAULT_STAFF_CAPS;
}

/** Everything that the user may see or do; nothing for nobody. */
export function resolveUserCaps(user: Pick<User, "role" | "caps"> | null | undefined): PermissionSet {
  if (!user) return new Set();
  return new Set<string>(user.role === "owner" ? CAP_KEYS : staffCaps(user));
}

/** Every edition offers every feature. */
export const canFeature = (_feature: string) => true;

/** The user's capabilities in words, short for a table and in full for its tooltip. */
export function describeCaps(user: Pick<User, "role" | "caps">): { text: string; full: string } {
  if (user.role === "owner") return { text: "全部权限", full: "管理员固定拥有全部权限" };
  const labels = staffCaps(user).map((cap) => (Object.hasOwn(CAP_INFO, cap) ? CAP_INFO[cap as CapKey].label : cap));
  const full = labels.join("、");
  const text = labels.length > 2 ? `${labels.slice(0, 2).join("、")} 等 ${labels.length} 项` : full;
  return { text, full };
}

/** When the user last signed in. Only this computer's own accounts remember that: the service does not tell. */
export const describeLastLogin = ({ lastLoginAt }: Pick<User, "lastLoginAt">) =>
  lastLoginAt || (IS_LOCAL_EDITION ? "从未登录" : "—");
