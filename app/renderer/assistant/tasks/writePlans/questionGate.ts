import { withoutBlanks } from "../../../core/basics/texts";
import { fieldRightsOf, SUM_RIGHTS } from "../../../core/figureRights";
import { readSentence } from "../../../core/reading/readSentence";
import type { CapKey } from "../../../core/vocabulary";
import { isOrderIntent, isQuoteIntent } from "../../../extract/drafts/wishes";
import type { Asker } from "../../answers/askOptions";
import { permissionRefusal, refusalOf } from "../../answers/permissionRefusal";
import type { WritePlan } from "../../answers/planRecords";
import { type WriteEntity, writeToolOf } from "../../answers/records/writeTools";

// What a question is about, and whether the user has the right to it. Words can be walked round: whoever gets at records
// asks for the rights again.

type Money = "cost" | "profit" | "receivables" | "revenue";
type Area = "reports" | "users" | "settings" | "audit" | "invoices" | "purchases";

export interface QuestionIntent {
  write: boolean;
  delete: boolean;
  entity?: WriteEntity;
  money?: Money;
  areas: readonly Area[];
}

type Words<Key> = readonly (readonly [Key, RegExp])[];

const ENTITIES: Words<WriteEntity> = [
  ["supplier", /供货商|供应商/],
  ["customer", /客户|顾客/],
  ["product", /货品|产品|商品|价目/],
  ["expense", /支出|费用|开销|房租|水电费|工资/],
  ["income", /其他收入|废纸|废料/],
  ["account", /资金账户|账户余额|银行账户|现金账户/],
];

const MONEY: Words<Money> = [
  ["cost", /成本|进价|进货价/],
  ["profit", /毛利|利润|赚了|赚多少/],
  ["revenue", /营业额|营业收入|流水|收了多少钱|收入多少|支出多少|花了多少/],
  ["receivables", /应收|欠款|未结|挂账/],
  ["revenue", /合计|汇总|统计/],
];

const AREAS: Words<Area> = [
  ["reports", /报表|经营分析|数据分析|趋势/],
  ["users", /员工|账号|权限|密码/],
  ["settings", /系统设置|店铺设置|备份|导出全量/],
  ["audit", /操作日志|审计|谁改的|谁删的/],
  ["invoices", /开票|发票/],
  ["purchases", /进货|采购|应付/],
];

const WRITES = /新增|新建|添加|建档|录入|登记|记一笔|记一下|修改|改成|改价|更新|调整|调价|设成|设为|删除|删掉/;
const DELETES = /删除|删掉|移除|作废/;

const firstOf = <Key>(words: Words<Key>, text: string) => words.find(([, pattern]) => pattern.test(text))?.[0];

export function classifyQuestionIntent(question: string): QuestionIntent {
  const text = withoutBlanks(question);
  return {
    write: WRITES.test(text),
    delete: DELETES.test(text),
    entity: firstOf(ENTITIES, text),
    money: firstOf(MONEY, text),
    areas: AREAS.filter(([, pattern]) => pattern.test(text)).map(([area]) => area),
  };
}

interface EntityRight {
  see: CapKey;
  change: CapKey;
  name: string;
}

const ENTITY_RIGHTS: Readonly<Record<WriteEntity, EntityRight>> = {
  customer: { see: "viewCustomers", change: "manageCustomers", name: "客户档案" },
  product: { see: "manageProducts", change: "manageProducts", name: "货品档案" },
  supplier: { see: "viewPurchases", change: "viewPurchases", name: "供货商档案" },
  expense: { see: "viewExpenses", change: "viewExpenses", name: "日常支出" },
  income: { see: "viewIncomes", change: "viewIncomes", name: "其他收入" },
  account: { see: "viewAccounts", change: "viewAccounts", name: "资金账户" },
};

/** Asked for in this order. */
const FIGURE_RIGHTS: readonly (readonly [Money | Area, CapKey, what: string])[] = [
  ["cost", SUM_RIGHTS.cost, "成本与进货价格"],
  ["profit", SUM_RIGHTS.profit, "毛利、净利润这类数据"],
  ["receivables", SUM_RIGHTS.unpaid, "应收账款数据"],
  ["revenue", SUM_RIGHTS.revenue, "营业额、收支合计这类数据"],
  ["reports", "viewReports", "统计报表"],
  ["users", "manageUsers", "员工账号与权限"],
  ["settings", "manageSettings", "店铺设置与备份"],
  ["audit", "viewAudit", "操作日志"],
  ["invoices", "viewInvoices", "开票与发票信息"],
  ["purchases", "viewPurchases", "进货与供货商数据"],
];

/** Choosing goods for an order or a quote, which needs no right to the price list. */
const choosesGoods = (question: string) =>
  /开单|报价单/.test(question) && !/价目|成本|库存|分类管理|货品档案|新增货品|改价/.test(question);

/** 有客户要打工资条50张 orders prints, and asks for nobody's records. */
function isOrder(question: string): boolean {
  const sentence = readSentence(question);
  return isOrderIntent(sentence) || isQuoteIntent(sentence);
}

const READ_ONLY = "账本现在是只读的，只能查看，不能新增或修改。";

/** Why the user may not ask this; null when the question may go on. */
export function checkQuestionPermission(question: string, { user, can, canWrite }: Asker): string | null {
  if (user?.role === "owner") return null;
  const { write, delete: deletes, entity, money, areas } = classifyQuestionIntent(question);
  if (deletes) {
    return can("deleteRecords")
      ? "删除操作需要你在对应页面里手动确认（助手不执行删除）。"
      : permissionRefusal("删除单据与档案", "删除操作");
  }
  if (!write && isOrder(question)) return null;
  const right = entity && ENTITY_RIGHTS[entity];
  if (right && !(entity === "product" && !write && choosesGoods(question))) {
    if (!can(right.see)) return refusalOf(right.see, right.name);
    if (write && !can(right.change)) return refusalOf(right.change, `${right.name}的修改`);
  }
  const hidden = FIGURE_RIGHTS.find(([key, cap]) => (key === money || areas.some((area) => area === key)) && !can(cap));
  if (hidden) return refusalOf(hidden[1], hidden[2]);
  return write && !canWrite ? READ_ONLY : null;
}

/**
 * The same for a plan, whose steps tell what it would write whatever the sentence called it. A field that the user does
 * not see in the editor stays as it is there, too.
 */
export function checkPlanPermission(
  { steps }: WritePlan,
  { can, canWrite }: Pick<Asker, "can" | "canWrite">,
): string | null {
  const refusals = steps.flatMap(({ tool: id, args }) => {
    const tool = writeToolOf(id);
    if (!tool) return [];
    const { name } = ENTITY_RIGHTS[tool.entity];
    if (!can(tool.cap)) return refusalOf(tool.cap, `${name}的修改`);
    const rights = fieldRightsOf(tool.entity);
    return tool.fields.flatMap(({ key, label }) => {
      const cap = rights[key];
      return cap && !can(cap) && args[key] !== undefined ? refusalOf(cap, `${name}的${label}`) : [];
    });
  });
  return refusals[0] ?? (canWrite ? null : READ_ONLY);
}
