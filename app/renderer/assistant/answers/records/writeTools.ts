/*
 * Keeps one table of the kinds of record and turns it, while the module loads, into a tool for
 * creating and a tool for changing each kind. A tool takes from its row the wording, the order and
 * the required fields that suit its action, and joins in the fixed choices, which are kept apart
 * under entity and field. The finished list is indexed by id, so a lookup by entity and action
 * goes through the same map as one by id. The table and the choices must stand above the list,
 * since building it reads both.
 */
import {
  ACCOUNT_KINDS,
  type CapKey,
  CUSTOMER_LEVEL_LABELS,
  EXPENSE_CATEGORIES,
  INCOME_CATEGORIES,
  PRODUCT_CATEGORIES,
  PURCHASE_CATEGORIES,
  UNITS,
} from "../../../core/vocabulary";

// The records that a sentence may create or change: what each has, and what to ask
// when it is missing. Sentences, the service's planner, the questions and the drafts all go by this table.

export type WriteEntity = "customer" | "product" | "supplier" | "expense" | "income" | "account";
export type WriteAction = "create" | "update";

export interface FieldOption {
  /**
   * Choices from a plain list have the same text as value and label; those from a keyed table have
   * the key as value.
   */
  value: string;
  label: string;
}

export interface WriteToolField {
  key: string;
  label: string;
  type: "text" | "phone" | "number" | "date" | "bool";
  /**
   * True only in tools that create: a change needs no particular field.
   */
  required: boolean;
  question: string;
  /**
   * Empty when no fixed choices are listed for the field.
   */
  options: readonly FieldOption[];
}

export interface WriteTool {
  /** "customer.create" */
  id: string;
  entity: WriteEntity;
  action: WriteAction;
  label: string;
  cap: CapKey;
  /** The record to change. */
  target?: { label: string; question: string };
  fields: readonly WriteToolField[];
  examples: readonly string[];
}

/** What is asked of a new record, and of one that is changed, where that differs. */
type FieldRow = readonly [
  label: string,
  type: WriteToolField["type"],
  question: string,
  questionOfChange?: string | undefined,
];

/**
 * One row serves both actions, and toolFor picks from it what the action needs.
 */
interface RecordRow {
  labels: Readonly<Record<WriteAction, string>>;
  cap: CapKey;
  target: readonly [label: string, question: string];
  /** In the order in which they are read, asked for and shown; those of `changedFirst` first where a record is changed. */
  fields: Readonly<Record<string, FieldRow>>;
  /**
   * Keys left out here follow behind in the order of the table. Without this list a change keeps
   * that order throughout.
   */
  changedFirst?: readonly string[];
  /** What there is no new record without. */
  required: string;
  examples: Readonly<Record<WriteAction, readonly string[]>>;
}

const remark: FieldRow = ["备注", "text", "还有什么要备注的？", "备注改成什么？"];
const remarkOfMoney: FieldRow = ["备注", "text", "要备注什么？", "备注改成什么？"];
/**
 * Needs no second question, because this field is left out when a record is created.
 */
const active: FieldRow = ["启用状态", "bool", "要停用还是启用？"];

/**
 * The order of the fields matters, as it becomes the order of the tool. A field without a fourth
 * entry is asked for with the same question in a change, except name: without that entry it can't
 * be changed at all. So accounts can be renamed here, and customers, products and suppliers can't.
 */
const RECORDS: Readonly<Record<WriteEntity, RecordRow>> = {
  customer: {
    labels: { create: "新增客户", update: "修改客户" },
    cap: "manageCustomers",
    target: ["要改的客户", "要改哪一位客户？说名称即可。"],
    fields: {
      name: ["客户名称", "text", "这位客户叫什么名字？（单位全称最好，方便以后对账）"],
      contact: ["联系人", "text", "这单一般找谁？", "联系人改成谁？"],
      phone: ["联系电话", "phone", "联系电话是多少？", "新的联系电话是多少？"],
      address: ["地址", "text", "客户地址是？", "新地址是什么？"],
      group: ["分组", "text", "归到哪个客户分组？（普通 / 协议 / 月结）", "分组改成什么？"],
      level: ["客户类别", "text", "这是普通客户、VIP 还是同行？", "改成普通 / VIP / 同行？"],
      discountRate: ["折扣率", "number", "给这位客户的折扣是几折？（不打折就说 100）", "折扣改成几折？"],
      creditLimit: ["信用额度", "number", "允许挂账的额度是多少？", "额度改成多少？"],
      creditDays: ["账期", "number", "账期多少天？（现结填 0）", "账期改成多少天？"],
      invoiceTitle: ["发票抬头", "text", "发票抬头写什么？"],
      taxNo: ["税号", "text", "纳税人识别号是多少？"],
      remark,
      active,
    },
    changedFirst: ["phone"],
    required: "name",
    examples: {
      create: ["新增客户王小样，电话 13800000000", "给样例图文建档，联系人王小样，折扣九折，账期 30 天"],
      update: ["把样例图文的电话改成 13800000000", "王小样改成 VIP 客户，折扣九折"],
    },
  },
  product: {
    labels: { create: "新增货品", update: "修改货品" },
    cap: "manageProducts",
    target: ["要改的货品", "要改哪个货品？说名称即可。"],
    fields: {
      name: ["货品名称", "text", "这个货品叫什么名字？"],
      category: ["分类", "text", "归到哪个分类？", "分类改成什么？"],
      spec: ["规格", "text", "规格是什么？（如 1.2×2.4 米）", "规格改成什么？"],
      unit: ["单位", "text", "计量单位是什么？", "单位改成什么？"],
      cost: ["成本单价", "number", "成本单价是多少？", "成本改成多少？"],
      price: ["显示价格", "number", "售价是多少？", "售价改成多少？"],
      stock: ["库存", "number", "初始库存是多少？", "库存改成多少？"],
      remark,
      active,
    },
    changedFirst: ["price", "cost"],
    required: "name",
    examples: {
      create: ["新增货品 KT 板，售价 120 元，单位块", "建一个货品叫相纸，成本 30，售价 60，分类写真喷绘"],
      update: ["把 KT 板的售价改成 150", "相纸成本调到 32 元"],
    },
  },
  supplier: {
    labels: { create: "新增供货商", update: "修改供货商" },
    cap: "viewPurchases",
    target: ["要改的供货商", "要改哪家供货商？说名称即可。"],
    fields: {
      name: ["供货商名称", "text", "这家供货商叫什么名字？"],
      contact: ["联系人", "text", "联系人是谁？"],
      phone: ["联系电话", "phone", "联系电话是多少？"],
      address: ["地址", "text", "地址是什么？"],
      category: ["供货类别", "text", "主要供什么货？（如纸张耗材 / 墨水耗材 / 外协加工）"],
      remark: ["备注", "text", "还有什么要备注的？"],
    },
    required: "name",
    examples: {
      create: ["新增供货商样例纸业，联系人王小样，电话 13800000000"],
      update: ["把样例纸业的电话改成 13800000000"],
    },
  },
  expense: {
    labels: { create: "登记支出", update: "修改支出" },
    cap: "viewExpenses",
    target: ["要改的支出", "要改哪一笔支出？可以说「刚才那笔」或收款方、日期。"],
    fields: {
      amount: ["金额", "number", "这笔支出多少钱？", "金额改成多少？"],
      category: ["费用类别", "text", "这笔钱记到哪个类别？", "类别改成什么？"],
      payee: ["收款方", "text", "钱付给谁了？", "收款方改成谁？"],
      date: ["日期", "date", "这笔支出是哪一天的？", "日期改成哪天？"],
      settled: ["付款状态", "bool", "这笔钱已经付了吗？还是先挂账？", "改成已付还是挂账？"],
      account: ["付款账户", "text", "从哪个账户付的？", "付款账户改成哪个？"],
      remark: remarkOfMoney,
    },
    required: "amount category",
    examples: {
      create: ["记一笔买相纸 500 元，类别办公耗材", "这个月房租 3000 元，付给王房东"],
      update: ["刚才那笔支出金额改成 460", "昨天那笔水电费改成挂账"],
    },
  },
  income: {
    labels: { create: "登记收入", update: "修改收入" },
    cap: "viewIncomes",
    target: ["要改的收入", "要改哪一笔收入？可以说「刚才那笔」或来源、日期。"],
    fields: {
      amount: ["金额", "number", "这笔收入多少钱？", "金额改成多少？"],
      category: ["收入类别", "text", "这笔钱属于哪一类？", "类别改成什么？"],
      payer: ["付款方", "text", "钱是谁给的？", "付款方改成谁？"],
      date: ["日期", "date", "这笔收入是哪一天的？", "日期改成哪天？"],
      account: ["收款账户", "text", "钱收到哪个账户？", "账户改成哪个？"],
      remark: remarkOfMoney,
    },
    required: "amount category",
    examples: { create: ["卖废纸收了 120 元", "登记一笔其他收入 80 元，现金"], update: ["刚才那笔收入改成 150 元"] },
  },
  account: {
    labels: { create: "新增资金账户", update: "修改资金账户" },
    cap: "viewAccounts",
    target: ["要改的账户", "要改哪个账户？说名称即可。"],
    fields: {
      name: ["账户名称", "text", "这个账户叫什么名字？", "账户名改成什么？"],
      kind: ["账户类型", "text", "这是哪一类账户？（现金 / 微信 / 支付宝 / 银行账户 / 其他）", "类型改成什么？"],
      openingBalance: ["期初余额", "number", "这个账户现在的余额是多少？", "余额改成多少？"],
      openingDate: ["期初日期", "date", "这是哪一天的余额？", "日期改成哪天？"],
      remark,
      active,
    },
    required: "name",
    examples: {
      create: ["新增一个银行账户，叫样例银行卡，期初余额 5000"],
      update: ["把现金账户的期初余额改成 800"],
    },
  },
};

const asOptions = (texts: readonly string[]): FieldOption[] => texts.map((text) => ({ value: text, label: text }));
const keyedOptions = (labels: Readonly<Record<string, string>>): FieldOption[] =>
  Object.entries(labels).map(([value, label]) => ({ value, label }));

/**
 * Keys are the entity and the field key joined by a dot. They are plain strings to the compiler,
 * so a misspelt or renamed key raises no error and leaves the field with an empty list.
 */
const OPTIONS: Readonly<Record<string, readonly FieldOption[]>> = {
  "customer.level": keyedOptions(CUSTOMER_LEVEL_LABELS),
  "product.category": asOptions(PRODUCT_CATEGORIES),
  "product.unit": asOptions(UNITS),
  "supplier.category": asOptions(PURCHASE_CATEGORIES),
  "expense.category": asOptions(EXPENSE_CATEGORIES),
  "income.category": asOptions(INCOME_CATEGORIES),
  "account.kind": keyedOptions(ACCOUNT_KINDS),
};

/**
 * Sorts the fields of the row, drops those that don't fit the action, and words the rest for it.
 */
function toolFor(entity: WriteEntity, action: WriteAction): WriteTool {
  const { labels, cap, target, fields, changedFirst = [], required, examples } = RECORDS[entity];
  const isNew = action === "create";
  const [label, question] = target;
  // A listed key gets its position counted from 1. An unlisted one gives -1 + 1 = 0, which is
  // falsy, and falls through to the place behind the list. For a changed product price is 1, cost
  // is 2 and the others are 3. For a new record all places are equal.
  const place = (key: string) => (!isNew && changedFirst.indexOf(key) + 1) || changedFirst.length + 1;
  // The sort is stable, so fields with equal places stay in table order. Object.entries gives a
  // new array, so the table itself isn't reordered.
  const inOrder = Object.entries(fields).sort(([one], [other]) => place(one) - place(other));
  // Spreading false adds nothing, so a tool that creates has no target key at all.
  return {
    ...{ id: `${entity}.${action}`, entity, action, label: labels[action], cap, examples: examples[action] },
    ...(!isNew && { target: { label, question } }),
    fields: inOrder.flatMap(([key, [name, type, asked, askedOfChange]]) => {
      // Nothing new is out of use, and by another name most records would be others.
      if (isNew ? key === "active" : key === "name" && !askedOfChange) return [];
      // The required keys are one string with spaces between, and includes looks for any part of
      // it. A new field key must therefore not be contained in a required one, or it would become
      // required too.
      return {
        ...{ key, label: name, type, required: isNew && required.includes(key) },
        question: isNew ? asked : (askedOfChange ?? asked),
        options: OPTIONS[`${entity}.${key}`] ?? [],
      };
    }),
  };
}

/**
 * Six kinds give twelve tools, with create ahead of update for each.
 */
export const WRITE_TOOLS: readonly WriteTool[] = (Object.keys(RECORDS) as WriteEntity[]).flatMap((entity) => [
  toolFor(entity, "create"),
  toolFor(entity, "update"),
]);

/**
 * Ids can't collide, since each pair of entity and action is built once.
 */
const BY_ID = new Map(WRITE_TOOLS.map((tool) => [tool.id, tool]));

/**
 * Gives undefined for an id that isn't in the table, so callers with free text must check.
 */
export const writeToolOf = (id: string): WriteTool | undefined => BY_ID.get(id);

/** Every kind of record has both. */
export const findWriteTool = (entity: WriteEntity, action: WriteAction) =>
  writeToolOf(`${entity}.${action}`) as WriteTool;

/**
 * Also undefined for a field the action leaves out, such as active in a create or name in a
 * customer's change.
 */
export const writeToolField = (tool: WriteTool, key: string) => tool.fields.find((field) => field.key === key);
