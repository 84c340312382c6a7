// The words by which a question is known to need the service's tasks, or not to. Each is looked for in the text without
// its blanks.

/** Up to so many characters of one sentence between two words. */
const within = (most: number) => `[^。；]{0,${most}}`;

/**
 * Joins the alternatives at the top level, so one string may hold several of them, and ignores
 * case: "PDF" is found by pdf. An empty string among them would match every text.
 */
const words = (...alternatives: string[]) => new RegExp(alternatives.join("|"), "i");

export const ROUTE_FILE_CONTEXT_PATTERN = words(
  "文件|附件|上传|这份|刚才那份|扫描件|设计稿|图纸|报价单|发票|收据",
  "pdf|docx|psd|xlsx|xls|csv",
);

/**
 * Keeps a question about how something is done away from the file rule. It is wider than the
 * how-to pattern: it also holds 为什么, and 怎么 even within 怎么样.
 */
export const ROUTE_HELP_WORD_PATTERN = /怎么|如何|教程|步骤|在哪|哪里|哪儿|为什么/;

export const ROUTE_EXPLAIN_STATUS_PATTERN =
  /(?:为什么|为啥).{0,14}(?:没保存|不能|删不掉|删不了|改不了|没结|未结|少|不对|失败|报错|余额|退不了|开不了)/;

export const ROUTE_CROSS_MODULE_PATTERN = words(
  "(?:店里|生意).{0,10}(?:乱|赚不到|不赚钱|亏|不行|差)",
  "(?:客户|他).{0,8}(?:老拖|总拖|拖款)",
  "账龄|交期风险|耗材成本|风控",
);

export const ROUTE_DIFFERENCE_PATTERN = /区别|有什么不同|有啥不同|差别|对比|哪个好|哪个更|优缺点/;
export const ROUTE_MATERIAL_PATTERN = /覆膜|光油|烫金|UV|过塑|压膜|裱|材质|工艺|纸|KT|PVC|亚克力|灯箱|写真|喷绘/i;

/**
 * The lookahead lets "生意怎么样" pass on to the later rules, since it asks how things stand and not
 * how to do something.
 */
export const ROUTE_HOW_TO_PATTERN = /怎么(?!样)|如何|教程|步骤|在哪|哪里|哪儿|是什么|什么意思|啥意思/;

/**
 * The group keeps the alternatives together when this is set into a longer pattern; without it
 * each bar would split the whole pattern.
 */
const PRODUCT = "(?:货品|商品|产品|物料)";
/**
 * Takes the verb before or after the product. In "新增一个A4宣传单商品" seven characters stand between the
 * two, within the ten allowed.
 */
export const ROUTE_PRODUCT_CREATE_PATTERN = words(
  `(?:新建|新增|添加|加个|加一个|加一下|录入|加到|加进)${within(10)}${PRODUCT}`,
  `${PRODUCT}${within(12)}(?:新建|新增|添加|录入|加)`,
);
export const ROUTE_CREATE_VERB_PATTERN = /新建|新增|添加|录入/;
export const ROUTE_PRODUCT_SPEC_PATTERN = words(
  "[AB]\\d",
  "\\d(?:g|克|mm|cm|厘米|毫米|米|张|个|本|盒|平|开)",
  "规格|克重|厚度|尺寸",
);
export const ROUTE_OTHER_ENTITY_PATTERN = /客户|支出|收入|员工|账号|供应商|供货商/;

/**
 * Shared by the rules for a new product and for a price override, with a short gap: "开一张名片单" just
 * fits with four characters between 开 and 单.
 */
export const ROUTE_DRAFT_REQUEST_PATTERN = words(`开${within(4)}单`, "拟单|拟报价", `做${within(4)}报价`, "报价草稿");

export const ROUTE_PRICE_OVERRIDE_PATTERN = words(
  "这次按|本次按|单价按|总价按|整单按",
  "按\\d+(?:\\.\\d+)?元[每/]?(?:张|平米|平|个|份|本|盒)?算",
  "改成\\d+(?:\\.\\d+)?元",
);

export const ROUTE_COMPARE_PATTERN = /对比|比较|比一比|环比|同比|比去年|比上个月|比上月|比这个月|比本月|差多少/;

export const ROUTE_EXPORT_PATTERN = words(
  "导出|导成|excel|xlsx",
  "下载.{0,8}(?:表格|名单)",
  "生成.{0,6}表格",
  "做.{0,4}表格",
);

export const ROUTE_BATCH_PATTERN = /批量|三张|两张|几张|多张|每张|逐张|逐行|一起开|分别开|分开开|拆成|拆单/;

/**
 * Needs a linking word and then, within 32 characters, one that stands for an action. "再开一单"
 * matches already, so it is decided here before the follow-up rule is asked.
 */
export const ROUTE_MULTI_INTENT_PATTERN = /(?:再|然后|顺便|另外|同时|接着|并且).{0,32}[查开记导筛列算看加改出发]/;

export const ROUTE_RANKING_PATTERN =
  /哪些客户|哪个客户|排行|排名|前.{0,4}[名个位]|最多|最少|最高|最低|超过|大于|不到|少于/;
export const ROUTE_RANKED_PATTERN = /欠|应收|客户|单|额|利润|毛利|成本/;

const ORDER_REQUEST_PATTERN = new RegExp(`[开拟做]${within(16)}单`);
/**
 * Takes back what the wide pattern above lets in: "开单记录" contains 开…单 but speaks of the records.
 */
const ORDER_PAGE_PATTERN = /开单(?:页|记录|流程|教程|入口|按钮|要多久|需要)/;

/** Asks for an order to be drafted, not about the page where orders are made. */
export const isOrderDraftRequest = (text: string) => ORDER_REQUEST_PATTERN.test(text) && !ORDER_PAGE_PATTERN.test(text);

export const ROUTE_PRICE_QUOTE_PATTERN = words(
  "门头|安装|平方|一平|平米|单价",
  "多少钱一?[平个张米]",
  "KT板|亚克力|灯箱|喷绘|写真|发光字|装订|覆膜",
);

export const ROUTE_DEICTIC_PATTERN = words(
  "这个客户|这家|他家|这个单位|这张单|这单|这一单",
  "刚才.{0,4}(?:客户|单|货品|报价)",
  "当前.{0,2}(?:客户|单|货品)",
);
export const ROUTE_THIS_PAGE_PATTERN = /这页|这一页|^这/;

export const ROUTE_DATA_QUESTION_PATTERN = words(
  "多少|几笔|几单|几张|几天|欠|收|余额|利润|毛利|成本|营业额|账龄|账期|折扣|授信|额度|状态|明细|记录|哪些|列表",
  "还能|是谁|什么时候|什么价|库存|成交价|流水|打折|开票|开了",
);

export const ROUTE_MOBILE_DATA_PATTERN = words(
  "多少|几笔|几单|几张|合计|总计|一共|哪些|名单|列表|余额|欠款|利润|毛利|营业额|收入|支出",
  "未结|已结|单据|客户|报价|流水",
);

export const ROUTE_FOLLOW_UP_PATTERN =
  /^(?:那|再|这|还|另外|顺便|然后|接着|改成|换成|调成|去掉|加上|能不能再|可不可以再|把)/;

/**
 * The lookahead keeps 建议 from counting as 建. "建个新客户" matches, with two characters in between.
 */
export const ROUTE_CUSTOMER_CREATE_PATTERN = words(
  `(?:新建|新增|建立|建档|录入)${within(4)}客户`,
  `建(?!议)${within(3)}客户`,
  `客户${within(3)}建档`,
);

export const ROUTE_WRITE_ACTION_PATTERN =
  /改成|换成|调成|删除|删掉|删了|记一笔|记个|开.{0,2}单|报价单|收款|退款|建档|新增客户|修改客户|改价/;
