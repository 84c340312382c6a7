import type { PlanValue } from "../planRecords";
import type { WriteEntity } from "./writeTools";

// How sentences call the shop's records, what stands in them, and what one word can say of them.

/** What is changed in the settings, and is nobody's record: 店里的电话. */
export const OWN_SHOP = "店里|本店|店铺|我们?店|店名";

export const RECORD_WORDS: readonly (readonly [WriteEntity, source: string])[] = [
  ["supplier", "新?供(?:货|应)?商(?:档案)?"],
  ["customer", "新?(?:客户|顾客)(?:档案)?|单位档案"],
  ["product", "新?(?:货品|产品|商品)(?:档案)?|新(?:货|品|东西)(?:来?卖)?|东西(?=[\\s:：])|项目档案|价目"],
  ["income", "(?:刚才|刚刚)?[这那]笔收入|(?:其他|一般|零星)收入"],
  ["expense", "(?:刚才|刚刚)?[这那]笔(?:支出|费用|开销)?|刚[才刚]记的|上一[笔条]|支出|费用|开销|花费"],
  ["account", "资金账户"],
];

/** The words that introduce a value. Of a customer 类别 is another field than of a product. */
export const FIELD_WORDS: readonly (readonly [fields: string, source: string])[] = [
  ["name", "名称|名字叫?|名叫|名为|叫做?|改个?名字?[了,，]*(?=改[成为])"],
  ["phone", "(?:联系)?(?:电话|手机)(?:号码?)?|号码|联系方式|换(?:了)?(?:手机)?号(?:码)?了?"],
  ["contact", "联[系络]人|(?:现在|以后|改)找|(?<=不找[^,，]+[,，])找|接手的?是|(?<=[,，])找(?=[^,，]{1,3}[总姐哥工][,，])|(?:现在)?[是归由换](?=[^,，是]{2,4}(?:在管|负责|对接|接手))"],
  ["address", "地址|搬[到去]了?|(?<=[,，])住在?"],
  ["group", "分组|组别"],
  ["category level", "(?:费用|收入|供货|客户)?类别|分类|等级"],
  ["discountRate", "折扣率?"],
  ["creditLimit", "(?:信用)?额度|信用|(?:可以?|能|最多)(?:[让给][他她]们?)?[欠赊]到?"],
  ["creditDays", "账期"],
  ["invoiceTitle", "(?:发票|开票)?抬头"],
  ["taxNo", "税号|(?:纳税人)?识别号"],
  ["remark", "备注(?:一?下)?"],
  ["spec", "规格"],
  ["unit", "(?:计量)?单位"],
  ["cost", "成本(?:单?价)?|进货?价"],
  ["price", "[售单卖定]价|价[格钱]|(?:现在|以后)卖|卖(?=[\\d一二两三四五六七八九十])"],
  ["stock", "库存|存货|盘(?:点?了|出来|下来)[,，]?(?:一下)?(?:只有|只剩|还有|还剩|剩下?|是|有)?|[只还]剩下?(?=\\d)"],
  ["amount", "金额"],
  ["payee", "收款[方人]|(?:付|交|转)给了?"],
  ["payer", "付款方|来源|卖给了?"],
  ["date openingDate", "(?:期初)?日[期子]"],
  ["settled", "付款状态"],
  ["account", "(?:[付收]款)?账户"],
  ["kind", "(?:账户)?类型|种类"],
  ["openingBalance", "期初(?:余额)?|余额"],
];

export type Values = Readonly<Record<string, PlanValue>>;

/** What is told without naming the field. */
export const VALUE_WORDS: readonly (readonly [Values, source: string])[] = [
  [{ active: false }, "停了不[做卖]|停用|停售|停掉|下架|别卖了?|下掉|不启用|(?<!(?:[那这]个|号码?|电话|手机|地址)(?:已经|就|都)?)不再?[卖用]了?(?![\\d一二两三四五六七八九十]+[块毛元分])|不做了"],
  [{ active: true }, "启用|上架|恢复使用"],
  [{ level: "vip" }, "vip(?:客户)?|[大重]点?客户"],
  [{ level: "trade" }, "同行(?:客户)?"],
  [{ level: "normal" }, "普通(?:客户)?"],
  [{ group: "月结" }, "月结(?:客户)?"],
  [{ kind: "cash" }, "现金账户"],
  [{ kind: "wechat" }, "微信账户"],
  [{ kind: "alipay" }, "支付宝账户"],
  [{ kind: "bank" }, "银行账户"],
  [{ discountRate: 100 }, "不打折|原价|全价|(?:没有?|取消|不要)了?折扣|折扣取消了?"],
  [{ creditLimit: 0 }, "(?:信用)?额度(?:都|给)*取消了?|取消了?(?:他们)?的?(?:信用)?额度"],
  [{ settled: false }, "挂账|(?:月底|下个?月|回头|改天|过几天)(?:再|一起|才)*[给付结](?!了)|先?[欠挂]着|先欠|还?[没未](?:付|给|结)清?(?!发票|收据|小票|票)钱?"],
  [{ settled: true }, "(?<=[改标记][成为到])已?[付结交][清了款]*|已经?[付结](?:款|清|了)?|[付结]清了?|付过了?|现付"],
];

/** A wish of its own begins behind it. Of 再记 only the first character parts the two. */
export const THEN = "然后|接着|随后|再(?=[帮给建记把]|新增)|并且|同时|另外|[；;]";

export const CREATE =
  "新加个?|上一?个(?=新)|(?:[加记]|[加录存]到)(?=新?客户|供[货应]商|货品)|记个(?=新?客户|供[货应]商)|(?:新建?|建立?|办)个?档案?|(?:新[增建]|添加|录入|登记|再?[加建办开设录添]一?[个家样种])一?个?|(?:新[来开]|来|多)了?一?[个位家]新?";
export const CHANGE =
  "从?(?:今天|明天|现在|下周|下个?月)(?:起|开始)|(?!提成)(?:[改调换设涨降加减提记算变更][整置更新正高低价]?|[上下]调|便宜|优惠)[成为到至回]|[记算]在|[记算放归]到(?=.*[费用里])|(?:[记写打看弄算搞]|(?<=[式额期别方户]))错了?|[记写打看弄算][多少]了|[多少][记写打]了|(?<![^,。\\s])[多少]了|(?<=[注址价话头名])写[成上]?|(?:其实|实际上?)(?:应该)?是?(?=[\\d一二两三四五六七八九十])|(?:现在|以后)是?(?=[\\d一二两三四五六七八九十]+(?:[块毛元]|一|$))|清仓|(?:不能|别|不[准许给])再?[让给]?[他她]?们?再?(?:[赊欠]|挂账)了?|换(?=了?[联电地])|换了(?=[\\u4e00-\\u9fa5]{1,2}(?:老师|书记|经理|主任|总|工|姐|哥|生))|(?<=[话址人码])[换变改]了|修改|更新|调整|变更|更正|改价|[改换]一?下";
export const DELETE = "删[除掉了]?|移除|作废";
