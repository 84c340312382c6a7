/*
 * Turns the wording of a question into data: patterns paired with the condition, column or sort
 * order they stand for. The readers in entityQuestion.ts walk these tables and take the first
 * pattern that fits, so the order inside a list is part of its meaning. States are read first,
 * then the amount column, then the sort; the plain nouns go last, just before the leftover words
 * become a search. No pattern here carries the g flag, so the shared objects keep no position
 * between one test() and the next.
 */
import type { QueryCondition, QueryEntity } from "../querySpec";

// What the words of a question say of the records of one kind.

/** Words that only say of what kind the records are. */
export const NOUNS: Readonly<Record<QueryEntity, RegExp>> = {
  order: /外[面头]|经手人?|(?<=欠)我们?|账目单据|单据|单子|订单|开单|[开接]了(?=多少|几)|工单|账目|客户(?!档案)/,
  item: /明细/,
  customer: /客户(?:档案|名录|名单)?|联系人|名单|名录/,
  account: /资金账户|账户|余额|当前|账上|手上|里面?/,
  ledger: /资金流水|流水|账户/,
  purchase: /进货单?|采购单?|供[货应]商|进了|货/,
  expense: /花在|上(?=多少|花了)|日常支出|支出|开销|花销|费用?|花了|[发付交]了(?:没有?|(?=多少|几|吗))/,
  income: /其他收入/,
  quote: /报价单?|客户/,
  product: /货品|产品|商品|东西|单价|价格表?|名单|名录/,
};

/**
 * statesGiven hands the matching rules on as they are, so cond and label must keep the shape of a
 * Given.
 */
export interface Rule {
  words: RegExp;
  cond: QueryCondition;
  /** For the title. */
  label: string;
}

/**
 * An undefined value leaves the key out of the condition, as for "empty" and "notempty". The check
 * is against undefined, not truthiness, so that the false of OUT_OF_USE survives.
 */
const rule = (words: RegExp, field: string, op: QueryCondition["op"], value: unknown, label: string): Rule => ({
  words,
  cond: { field, op, ...(value !== undefined && { value }) },
  label,
});

/**
 * Pattern, stored kind, title. Besides feeding kindRules, a match here makes entityOf read an
 * expense question as one about the ledger. 银行账户 stands before 银行 so that the longer word is
 * matched whole and 账户 is not left over.
 */
export const KIND_WORDS: readonly (readonly [RegExp, string, string])[] = [
  [/微信/, "wechat", "微信"],
  [/支付宝/, "alipay", "支付宝"],
  [/现金/, "cash", "现金"],
  [/银行账户|银行|对公/, "bank", "银行账户"],
];
/**
 * The kinds form a single list, so a question gets one of them at most: with 现金 and 微信 both named,
 * 微信 wins because it comes first. The field differs by entity: "accountKind" on the ledger, "kind"
 * on an account.
 */
const kindRules = (field: string) => KIND_WORDS.map(([words, kind, label]) => rule(words, field, "eq", kind, label));

/**
 * Has two uses: a ledger rule for payments to purchases, and the sign in entityOf that a 花
 * question without an account is about purchases.
 */
export const PURCHASING = /进货|采购/;

const OUT_OF_USE = rule(/停用了?|下架了?|不卖了?|不用了/, "active", "eq", false, "已停用");

/**
 * Serves orders twice, as the status rule for unpaid or partial and as the measure unpaidAmount,
 * so a word added here changes both. The lookahead after 差 lets 差多少 through but not 差不多. In the
 * status list it must stay ahead of the paid rule, whose bare 结清 would also fit 未结清.
 */
const OPEN =
  /还?差(?=多少|着|[我咱])|还?没给钱|还?没付[钱款]?|未结清?|没结清?|账?没收|未收|还?欠着|欠账|[还总]?欠款?|挂账|赊账/;

/** For each kind of records some lists of rules: of each list the first that fits counts. */
export const RULES: Readonly<Partial<Record<QueryEntity, readonly (readonly Rule[])[]>>> = {
  order: [
    [
      rule(/散户|散客|零售|[没未]挂客户/, "customerId", "empty", undefined, "散户（未挂客户档案）"),
      rule(/有客户档案|有档案|挂了客户|对公客户/, "customerId", "notempty", undefined, "已挂客户档案"),
    ],
    [
      rule(/部分结清/, "status", "eq", "partial", "部分结清"),
      rule(OPEN, "status", "in", ["unpaid", "partial"], "未结清"),
      rule(/已结清?|结清|付清|收齐|已收完/, "status", "eq", "paid", "已结清"),
    ],
    [
      rule(/[待未没]审核?/, "auditStatus", "eq", "pending", "待审核"),
      rule(/已审核?/, "auditStatus", "eq", "approved", "已审核"),
    ],
    [
      rule(/[未待没]开(?:发?票)|发?票还?[没未]开/, "invoiceStatus", "eq", "pending", "待开票"),
      rule(/已?开了?(?:发?票)/, "invoiceStatus", "eq", "issued", "已开票"),
    ],
  ],
  ledger: [
    [
      rule(/其他收入|卖?废[纸料品]/, "source", "eq", "income", "其他收入"),
      rule(PURCHASING, "source", "eq", "purchase", "进货付款"),
    ],
    [
      rule(/支出|开销|花销|花掉|花了|付款|付出/, "direction", "eq", "out", "支出"),
      rule(/收入|收进|收款|收了|收到|进账/, "direction", "eq", "in", "收入"),
    ],
    kindRules("accountKind"),
  ],
  account: [kindRules("kind"), [OUT_OF_USE]],
  product: [[OUT_OF_USE, rule(/启用|上架|在卖/, "active", "eq", true, "启用")]],
  quote: [
    [
      rule(/未成交|没成交|拒绝?了?/, "status", "eq", "rejected", "未成交"),
      rule(/客户已确认|已确认|成交|接受了/, "status", "eq", "accepted", "客户已确认"),
      rule(/草稿/, "status", "eq", "draft", "草稿"),
      rule(/已报价|发出去|发给客户/, "status", "eq", "sent", "已报价"),
    ],
    [rule(/[要待]?跟进/, "nextFollowUpAt", "notempty", undefined, "待跟进")],
  ],
  expense: [
    [
      rule(/[没未]付款?|挂账/, "settled", "eq", false, "未付款"),
      rule(/已付款?|付过了|现结/, "settled", "eq", true, "已付款"),
    ],
  ],
  purchase: [[rule(/应付|[未没]付清?|未结清?|还?欠着?款?|挂账/, "unpaidAmount", "gte", 0.01, "未付")]],
  customer: [
    [
      rule(/vip客户|vip/, "level", "eq", "vip", "VIP"),
      rule(/同行客户|同行/, "level", "eq", "trade", "同行"),
      rule(/普通客户|普通/, "level", "eq", "normal", "普通"),
    ],
    [OUT_OF_USE],
  ],
};

/** The columns that questions speak of by other words than their titles. */
export const MEASURES: Readonly<Partial<Record<QueryEntity, readonly (readonly [RegExp, string])[]>>> = {
  order: [
    [/退款|退了/, "refundAmount"],
    [/(?<![最不])多[收付](?!款)了?|付多了/, "overpaidAmount"],
    [/绩效|提成/, "performance"],
    [/坏账核销|核销|坏账/, "writeOffAmount"],
    [/[未待没]开发?票|发?票还?[没未]开/, "totalAmount"],
    [/开了?发?票/, "invoiceAmount"],
    [OPEN, "unpaidAmount"],
    [/已收(?!完)|收了|收到|收进|实收|回款/, "netReceivedAmount"],
    [/应收|消费了?|花了|业绩|做了/, "totalAmount"],
  ],
  purchase: [
    [/应付|[未没]付|未结|欠|挂账/, "unpaidAmount"],
    [/已付|付了/, "paidAmount"],
    [/花了|花掉/, "totalAmount"],
  ],
  product: [
    [/库存/, "stock"],
    [/成本|进价/, "cost"],
  ],
  customer: [[/信用额度/, "creditLimit"]],
};

/** Money that only some orders have: the others are not asked for. */
export const RARE = ["refundAmount", "overpaidAmount", "performance", "writeOffAmount"];

/**
 * The last alternative takes 多少 only when no counting word follows: 收了多少 asks for a sum, 多少笔 does
 * not.
 */
export const SUM = /总欠|合计|总共|一共|总计|加总|总额|共多少|多少元|多少钱|多少块|多少(?![笔单张个家位条项次份])/;
/**
 * Overrules SUM where both fit. 一共多少笔 matches SUM by 一共 and this by 多少笔, so the wording alone asks
 * for no sum.
 */
export const COUNTED = /[几多][少]?[笔单张个家位条项次份]/;
/**
 * With one of these words the leftover text is searched even though conditions were already found;
 * without them, products aside, a search needs a question that gave no condition.
 */
export const SEARCH = /哪些|列出|查|找|看看|显示/;
/**
 * Adds 0.3 to the score, and lets a question through that has no condition, search word or sort,
 * such as one that just names 库存.
 */
export const QUESTION =
  /多少|几|哪些|列出|查|找|看看|显示|[合总]计|名[单录]|余额|库存|流水|统计|最[近新早高低贵大小]|最便宜|[大小]于|超过|低于|以[上下]/;

type SortRule = readonly [words: RegExp, by: "date" | "amount", dir: "asc" | "desc"];
/**
 * Tried from the top, so 最近 beats 最大 when a question has both. An entry is passed over when the
 * entity has no field for it, and the next one gets its chance. 最便宜 needs its own alternative,
 * since 最[少低小] does not cover it.
 */
export const SORTS: readonly SortRule[] = [
  [/最近|最新|按时间|时间倒序/, "date", "desc"],
  [/最早的?一?批?|时间正序/, "date", "asc"],
  [/金额最大|最[多高大贵]|金额从高到低/, "amount", "desc"],
  [/金额最小|最[少低小]|最便宜/, "amount", "asc"],
];
