import type { QueryEntity } from "../querySpec";
import { QUERY_ENTITIES } from "./entities";

// The words by which a question is understood.

const words = (text: string) => text.split(" ");

export const HOW_TO_WORDS = /怎么|如何|在哪|哪里|怎样|咋办|咋弄|教我|帮我弄|步骤/;

export const DATA_QUESTION_WORDS =
  /多少|几[笔个张本单位家项条次]|合计|总计|列出|列一下|查一下|查查|有哪些|都有什么|名单|名录|余额/;

/** Of words of the same length the first decides. */
export const ENTITY_WORDS: readonly (readonly [QueryEntity, readonly string[]])[] = [
  ["ledger", words("资金流水 流水 收支 进出账 收付 收款 收入 进账 收了多少 收了多少钱 花了多少")],
  ["account", words("资金账户 账户余额 账户 余额 现金抽屉 微信里 支付宝里 银行里 账上 手上")],
  ["customer", words("客户名录 客户名单 客户 联系人 信用额度 账期")],
  ["purchase", words("进货单 进货 采购 供货商 供应商 应付 进了多少 进了哪些 进了什么 进了啥")],
  ["expense", words("日常支出 花在 支出 开销 花销 费用 水电 房租 工资 运费")],
  ["quote", words("报价单 报价")],
  ["product", words("货品 产品 商品 单价 库存 价格表")],
  [
    "order",
    words(
      "账目单据 单据 单子 订单 开单 开了多少 开了几单 工单 的单 账目 欠款 欠 差多少 应收 未结 散户 散客 零售 消费 " +
        "做了多少 发票 退款 退了 多收 多收了多少 多收了多少钱 多付 付多了 没收 没给钱 没付 核销 坏账 绩效 提成 业绩 开票 " +
        "几单 几张单 多少单 多少张单 实收 回款 营业额 营收 产值 生意 卖了多少 接了多少",
    ),
  ],
];

export const ORDER_NOUNS = /单据|单子|订单|开单|工单/;

/** The work of a print shop, as people name it. */
export const TRADE_WORDS = words(
  "喷绘 写真 彩印 打印 复印 装订 胶装 骑马钉 覆膜 过塑 KT板 横幅 条幅 锦旗 名片 画册 宣传册 折页 标书 展架 展板 " +
    "灯箱 刻字 设计 排版 扫描 晒图 不干胶 信封 信纸 手提袋 文件袋",
);

/** The longest that the text holds, as the list spells it. */
export function longestTradeWord(text: string): string | undefined {
  const found = TRADE_WORDS.filter((word) => text.includes(word.toLowerCase()));
  return found.reduce<string | undefined>((best, word) => (word.length > (best?.length ?? 0) ? word : best), undefined);
}

export const DEBT = /应收账?款|没给钱|没付[钱款]?|还欠着?|欠着|欠款|欠账|欠|未结清?|没结清?|没收|未收|挂账|赊账|应收/;

const OWING =
  /(?:我们?|咱们?|店里?|本店)(?:现在|目前|一共|总共|到底|还|都|总)*欠|欠[了着]?(?:谁|哪[家个]|哪些(?!单)|别人|人家|外面)/;

/** Whether the shop is the one that owes: no order tells what. */
export const isOwnDebt = (text: string) => OWING.test(text);

/** Words for a figure or a period: what holds one of them is no name. */
export const FIGURE_WORDS =
  /利润|毛利|赚|成本|营业额|营收|收入|收款|支出|开销|花销|费用|余额|流水|合计|总[计额共]|欠|未结|应收|应付|预存|退款|多收|多付|付多了|核销|抹零|开票|绩效|提成|业绩|库存|单价|报价|进货|多少|几[笔单张个家]|哪[些个家]/;

const KIND_WORDS: ReadonlySet<string> = new Set([
  ...ENTITY_WORDS.flatMap(([, entityWords]) => entityWords),
  ...Object.values(QUERY_ENTITIES).flatMap(({ label, fields }) => [label, ...fields.map((field) => field.label)]),
]);

/** Whether the word names a kind of records or a column, so that it is nothing to look for in them. */
export const isKindWord = (word: string) => KIND_WORDS.has(word);

const PERIOD_WORDS = words(
  "今天 今日 昨天 昨日 前天 本周 这周 上周 本月 这个月 当月 上月 上个月 今年 本年 去年 最近 日期",
);
const STATUS_WORDS = words(
  "未结清 部分结清 已结清 普通客户 同行客户 待审核 待开票 微信 支付宝 现金 银行 对公 老板 店里 我们 全部 所有",
);

const QUESTION_WORDS = words(
  "多少 哪些 哪个 哪家 什么 怎么 一共 总共 几个 帮我 请问 查一下 看看 还有 没有 收了 花了 开了 做了 大于 小于 超过 低于 最多 最高 最大",
);

const COMMON_WORDS = [
  ...KIND_WORDS,
  ...TRADE_WORDS,
  ...PERIOD_WORDS,
  ...STATUS_WORDS,
  ...QUESTION_WORDS,
  ...words("营业额 营收 产值 利润 毛利 成本 合计 总计 总额 明细 情况 名单 名录 广告"),
].map((word) => word.toLowerCase());

/** Whether the text is part of the language of the trade, so that nobody can be meant by it. */
export const isCommonWord = (text: string, categories: readonly string[] = []) =>
  [...COMMON_WORDS, ...categories].some((word) => word.toLowerCase().includes(text.toLowerCase()));

/** Whether a whole name is one of its words. */
export const isWordOfTrade = (name: string) => COMMON_WORDS.includes(name.toLowerCase());
