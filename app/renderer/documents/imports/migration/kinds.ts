import { IMPORT_KIND_LABELS, type ImportKind } from "../../../core/vocabulary";

// What a shop can bring over from its old program or its paper books, and how the columns of such a sheet are called.

export interface ImportField {
  key: string;
  /** The title of the column in the template. */
  label: string;
  /** What others call the column. */
  aliases: readonly string[];
  /** Columns that say what is left today, the surest first. Beside them the others only say what it began with. */
  remainders?: readonly string[];
  /** Heads that hold one of the names and yet say something else. */
  except?: RegExp;
  /** Heads that say a part of it: they count where no other column does, the surest first. */
  otherwise?: RegExp | readonly RegExp[];
  required?: true;
}

export type ExampleRow = readonly (string | number)[];

export interface ImportKindSpec {
  kind: ImportKind;
  label: string;
  description: string;
  /** In the order of the template's columns; of two equally good matches the earlier field gets the column. */
  fields: readonly ImportField[];
  /** Of the template's columns, in characters; the others keep the default. */
  widths: readonly number[];
  /** Shows in the template how to fill it; a row that was left in is not imported. */
  examples: readonly ExampleRow[];
}

const field = (key: string, label: string, aliases: string): ImportField => ({
  key,
  label,
  aliases: aliases.split(" "),
});
const required = (...given: Parameters<typeof field>): ImportField => ({ ...field(...given), required: true });

/** What else is known of whoever has the name: "客户编号" is no name. */
const NO_NAME =
  /(?:编号|编码|代码|号|电话|手机|地址|住址|类型|类别|分类|性质|等级|级别|分组|折扣|备注|余额|价格?|人|员)$/;
const OTHER_NAMES = "姓名|单位姓名|会员|会员名|顾客|买家|甲方|需方|购货单位|收货单位|付款单位";
const named = (...given: Parameters<typeof field>): ImportField => ({
  ...required(...given),
  except: NO_NAME,
  otherwise: new RegExp(`^(?:${OTHER_NAMES})$`),
});
/** Where nothing is measured, "单位" is no unit. */
const namedUnit = (...given: Parameters<typeof field>): ImportField => ({
  ...named(...given),
  otherwise: new RegExp(`^(?:${OTHER_NAMES}|单位)$`),
});

/** "产品单价" is no product, but "品名规格" names one. */
const NO_GOODS =
  /^(?:货品|商品|产品)[^名]*(?:号|码|类|类型|类别|分类|规格|型号|描述|单位|数量|库存|成本|价|价格|金额|总额|说明|备注)$/;

const ONLY_SUM = /^(?:合计|总计)(?:金额)?$|^剩余$/;

const remainder = (remainders: string, ...given: Parameters<typeof field>): ImportField => ({
  ...required(...given),
  remainders: remainders.split(" "),
  otherwise: ONLY_SUM,
});

/** What the column beside the names of a list may be called that tells what they owe, or have paid in. */
const OWED_SUM = /^(?:客户)?[还尚仍共]?(?:[欠赊]|挂[账帐])[账帐钱费]?(?:金额|合计)?元?$/;
const PREPAID_SUM = /^(?:客户|会员)?(?:预[存收付]|储值)[款费金]?(?:金额|合计)?元?$/;

const except = (heads: RegExp, base: ImportField, otherwise = base.otherwise): ImportField => ({
  ...base,
  except: heads,
  ...(otherwise && { otherwise }),
});

/** The day of which the sums of a list are. A card was made, filled or used on another one, and runs out on a third. */
const dayOfBalance: ImportField = except(
  /^(?!期[初末]|截[止至]|对[账帐]|统计|盘点|余额|日期)/,
  field("date", "期初日期", "期初日期 截止日期 截至日期 日期"),
);

/** What a customer has in the shop is the opposite of what they owe. */
const [PREPAID, OWED] = [/预存|预收|预付|信用|会员|卡/, /欠|应收|信用/];

/** What a whole line cost is not what a piece of it did. */
const SUM_OF_COSTS = /^总|(?:金额|合计|小计|总额|总计)$/;

/** What was paid in the beginning. */
export const DEPOSIT = /(?:[定订]金|预[付收]款?|首付?款?)(?:金额)?元?$/;

/** What customers have paid of older debts. */
export const REPAID = /^(?:客户|本次)?(?:还款|归还|偿还|[收追]回|回款)(?:[欠货账帐][款账帐])?(?:金额|额)?元?$/;

/** In the account of a customer. In a cash book they are the other way round. */
export const ACCOUNT_SIDES = {
  due: /^借方?(?:金额|发生额)?元?$/,
  paid: /^贷方?(?:金额|发生额)?元?$/,
} as const;

/** Heads over the way of a payment, or over a word on whether there was one. */
export const HOW_OR_WHETHER = /^(?:支付|付款|收款|结算)$/;

/** What was left to pay when the order was made: whether it was paid since, the head does not say. */
export const LEFT_TO_PAY = /^(?:应[收付])?[尾余]款(?:金额)?元?$/;

/** Heads over ticks, words or the sum with which an order was settled. */
export const SETTLED =
  /^(?:[尾余]款(?!.*[未待欠]).*[付收结清]|(?:是否)?[已全]?(?:[结付收]清|清[账帐款]|结[账帐款]|[结付收]讫|已结)(?:了?没有?|与?否|情况|状态)?(?:金额|款)?元?|(?:结款|[尾余]款)(?:情况|状态))$/;

/** Heads over the day on which an order was paid. */
export const PAID_ON = /^(?!.*(?:应|预计|约定|到期|收货|收件|[尾余]款)).*[付收结清回][款账帐清]?(?:日期|时间)$/;

/** What the shop spent, earned, gave up or wrote on an invoice is not what the customer owes, nor is a part of it. */
const NOT_DUE = /^[未欠已]|成本|利润|毛利|税额|税金$|开票|退款|[尾余]款|[结付]清|核销|[坏呆死][账帐]|押金/;

/** What a line or an order comes to with its tax. Alone it is the only sum. */
export const WITH_TAX = /^(?:含税|价税)(?:金额|合计|总[价额计]|小计)元?$/;
/** The tax of no line is higher: a larger sum holds further lines. */
export const MOST_TAX = 0.17;

/** The number of a customer or product, by which all their orders would become one. */
const NUMBER_OF_OTHERS = /客户|单位|商品|货品|产品|物料|员工/;

/** Stands for the day on which the template is saved: whoever overwrites the sums alone means that one. */
export const THIS_DAY = "今天";

const HOSPITAL = "示例：江城第一医院";
const PRINT_SHOP = "示例：晨光图文";
const NOTES = "备注 说明 备注说明";
const NAMES_ELSEWHERE = "单位全名 单位全称 会员姓名 会员名称 会员名";

const KINDS: Record<ImportKind, Omit<ImportKindSpec, "kind" | "label">> = {
  customers: {
    description: "客户名称、联系方式、折扣、额度、账期；期初应收 / 期初预存在单独的数据集里导入。",
    fields: [
      field("code", "客户编号", "客户编号 客户号 客户代码 客户编码 单位编号 档案编号 编号 编码"),
      namedUnit(
        "name",
        "客户名称",
        `客户名称 客户单位 单位名称 客户全称 客户全名 客户姓名 档案名称 往来单位 客户 名称 ${NAMES_ELSEWHERE}`,
      ),
      field("level", "客户等级", "客户等级 客户级别 客户类别 客户类型 等级 级别"),
      {
        ...field("discountRate", "协议折扣率", "协议折扣率 协议折扣 客户折扣 优惠折扣 折扣率 折扣"),
        otherwise: /^优惠$/,
      },
      field("creditLimit", "信用额度", "信用额度 授信额度 挂账额度 额度"),
      field("creditDays", "账期（天）", "账期（天） 账期天数 结算天数 账期"),
      except(
        /额|期|天/,
        field("creditCustomer", "挂账客户", "挂账客户 是否挂账 是否月结 月结客户 赊账 赊销 挂账 月结 记账 记帐"),
      ),
      { ...field("group", "分组", "客户分组 客户分类 客户组 客户群组 分组"), otherwise: /^(?:类别|分类|行业)$/ },
      field("tags", "标签", "标签 客户标签"),
      field("contact", "联系人", "联系人 联络人 联系人姓名 经办人"),
      field("phone", "联系电话", "联系电话 电话号码 手机号码 联系手机 客户电话 电话 手机号 手机 联系方式"),
      field("address", "地址", "客户地址 单位地址 通讯地址 联系地址 客户住址 地址"),
      field("invoiceTitle", "开票抬头", "开票抬头 发票抬头 开票名称 抬头"),
      field("taxNo", "纳税人识别号", "纳税人识别号 统一社会信用代码 税号"),
      field("active", "启用", "启用 启用状态 是否启用 状态"),
      field("remark", "备注", `${NOTES} 备注信息 说明备注 说明简介`),
    ],
    widths: [14, 24, 12, 12, 12, 10, 10, 12, 14, 12, 14, 24, 20, 20, 8, 28],
    examples: [
      [
        "",
        HOSPITAL,
        "VIP 客户",
        90,
        5000,
        30,
        "是",
        "月结",
        "老客户",
        "王主任",
        "13800000001",
        "江城市人民路 1 号",
        HOSPITAL,
        "",
        "是",
        "",
      ],
      ["", PRINT_SHOP, "同行客户", 100, 0, 0, "否", "普通", "", "李老板", "13800000002", "", "", "", "是", ""],
    ],
  },
  products: {
    description: "品名、规格、单位、售价与成本；编号可留空由系统生成。",
    fields: [
      field("code", "货品编号", "货品编号 商品编号 产品编号 货品编码 商品编码 产品编码 编号 编码"),
      {
        ...except(NO_GOODS, required("name", "货品名称", "货品名称 商品名称 产品名称 品名 名称 货品 商品 产品")),
        otherwise: /^(?:服务|收费|业务|经营)?项目$/,
      },
      field("category", "分类", "货品分类 商品分类 分类 类目 类别 大类"),
      field("spec", "规格", "规格描述 规格型号 规格 型号 描述"),
      field("unit", "计量单位", "计量单位 单位"),
      except(SUM_OF_COSTS, field("cost", "成本单价", "成本单价 成本价 进货价 进价 成本")),
      {
        ...field("price", "显示价格", "显示价格 销售价 售价 零售价 价格 单价 卖价 标价 市场价 标准价 普通价"),
        otherwise: [/^(?:现|新)价格?元?$/, /^散客(?:价格?)?元?$/, /^(?:门市|门店|对外|正常)价格?元?$/, /^原价格?元?$/],
      },
      except(/上限|下限|预警|最[低高]|安全|金额|成本/, field("stock", "库存", "库存数量 库存 当前库存 现有库存")),
      field("remark", "备注", NOTES),
    ],
    widths: [14, 24, 12, 20, 10, 12, 12, 10, 28],
    examples: [
      ["", "A4 黑白复印", "复印打印", "70g 双面", "张", 0.08, 0.35, 0, ""],
      ["", "写真喷绘", "写真喷绘", "户外 PP 胶", "平方米", 18, 45, 0, "按平米计价"],
    ],
  },
  suppliers: {
    description: "供货商名称、联系人与电话，用于进货与应付对账。",
    fields: [
      namedUnit("name", "供货商名称", `供货商名称 供应商名称 供货单位 供货商 供应商 名称 ${NAMES_ELSEWHERE}`),
      field("contact", "联系人", "联系人 联络人 经办人"),
      field("phone", "联系电话", "联系电话 电话号码 手机号码 电话 手机号 手机"),
      field("address", "地址", "供货商地址 单位地址 通讯地址 联系地址 地址"),
      field("category", "分类", "供货商分类 供应商分类 分类 类目 类别 主营"),
      field("remark", "备注", NOTES),
    ],
    widths: [24, 12, 14, 24, 12, 28],
    examples: [
      ["示例：江城纸张批发部", "赵经理", "13800000003", "江城市建设路 8 号", "纸张耗材", ""],
      ["示例：精装后道加工厂", "孙师傅", "13800000004", "", "外协加工", "急件先电话"],
    ],
  },
  orders: {
    description: "一行一条明细；同一单号的多行会合并成一张单据。没有明细时只填应收金额，会生成一条汇总明细。",
    fields: [
      except(
        NUMBER_OF_OTHERS,
        field("code", "单号", "单号 单据号 单据编号 订单号 订单编号 工单号 工单编号 业务单号 业务编号 编号"),
      ),
      {
        ...field("businessDate", "业务日期", "业务日期 单据日期 开单日期 下单日期 完工日期 日期 下单时间 开单时间"),
        otherwise: [/^[日号]$/, /^(?:月份?|年月)$/],
      },
      named("customerName", "客户名称", `客户名称 客户单位 单位名称 往来单位 客户 ${NAMES_ELSEWHERE}`),
      field("customerPhone", "联系电话", "联系电话 客户电话 电话号码 电话 手机号 手机"),
      field("contact", "联系人", "联系人 联络人 经办人"),
      field("taskName", "任务名称", "任务名称 工单名称 任务"),
      except(NO_NAME, field("projectName", "项目名称", "项目名称 项目 工程名称")),
      {
        ...field(
          "itemName",
          "品名",
          "品名 货品名称 商品名称 产品名称 货品 货物 商品 产品 项目 明细名称 内容 摘要 做什么",
        ),
        except: new RegExp(`${NO_NAME.source}|${NO_GOODS.source}`),
        otherwise: /^(?:名称|业务)$/,
      },
      field("spec", "规格", "规格描述 规格型号 规格"),
      except(/^[收送购付供]/, field("unit", "单位", "计量单位 单位")),
      field("qty", "数量", "数量 份数 工程量 张数 件数 本数 个数 平方数 面积"),
      except(/^折前/, field("price", "单价", "单价 实价 售价 销售价")),
      except(
        new RegExp(`${NOT_DUE.source}|^(?:[订工]单|单据)|${REPAID.source}`),
        field("amount", "金额", "金额 小计 行金额 明细金额 总价"),
        ACCOUNT_SIDES.due,
      ),
      field("cost", "成本单价", "成本单价 成本价 成本"),
      {
        ...field(
          "totalAmount",
          "应收金额",
          "应收金额 应收 实售 合计金额 合计 总计 单据金额 订单金额 订单总价 工单金额 总金额 总额",
        ),
        // Beside it, "订单金额" is what the order came to before the discount.
        remainders: ["应付金额"],
        except: NOT_DUE,
        otherwise: [/^(?:打?折扣?|优惠)后(?:金额|总[价额]|合计)?元?$|^实际金额元?$|^应付款?$/, WITH_TAX],
      },
      {
        ...except(/后/, field("discount", "优惠/让利", "优惠金额 优惠 让利 折扣金额 折扣额")),
        otherwise: /^(?:折让|让价|返[利点现])(?:金额)?元?$/,
      },
      {
        ...field("wipe", "抹零", "抹零 抹零金额"),
        otherwise: /^(?:减?免|免[掉收除去单]|少收|抹[掉去]|[去舍]零)(?:金额|款)?元?$/,
      },
      field("writeOff", "坏账核销", "坏账核销 核销坏账 坏账 坏账金额 核销 核销金额 坏帐 呆账 呆帐 死账 死帐"),
      {
        ...field(
          "received",
          "已收金额",
          "已收金额 实收金额 已收 实收 收款金额 已付款 已结金额 已付 实付 已回款 回款金额",
        ),
        except: new RegExp(`^(?:[未欠应待]|[尾余]款)|${DEPOSIT.source}`),
        otherwise: new RegExp(
          `^(?:[收付][款了]|收入)$|${DEPOSIT.source}|${REPAID.source}|${ACCOUNT_SIDES.paid.source}`,
        ),
      },
      except(
        /是否|[未欠待余尾退]|方式|账户|[人员]$/,
        field("deposit", "定金", "定金 订金 首付款 首付 首款 预付款 预收款 预付 预收"),
      ),
      field("refunded", "已退款", "已退款 已退金额"),
      {
        ...field("unpaid", "未结金额", "未结金额 未结 未收金额 未收款 未收 未付金额 未付款 未付 尚欠 欠款金额 欠款"),
        // Such a column goes on from order to order.
        except: new RegExp(`累计|[总共]|[上前]|期|客户|${REPAID.source}`),
        otherwise:
          /^(?:[还尚仍结下余]?欠|欠[账帐费]|赊[账帐欠]?|挂[账帐]|未[结付收]清|[欠待].*[尾余]款|[尾余]款[未待欠].*)(?:金额)?元?$/,
      },
      field("prepayUsed", "预存抵扣", "预存抵扣 预存使用 余额支付 余额抵扣 预存"),
      {
        ...field("payMethod", "结算方式", "结算方式 收款方式 支付方式 付款方式 怎么付"),
        otherwise: [/^方式$/, HOW_OR_WHETHER],
      },
      field("accountName", "收款账户", "收款账户 账户 资金账户"),
      field("operatorName", "经手人", "经手人 业务员 操作员 店员 开单人 制单人 接单人 收银员 营业员 销售员"),
      {
        ...field(
          "status",
          "结算状态",
          "结算状态 收款状态 付款状态 收款情况 付款情况 结账情况 是否付款 是否收款 是否结清 是否付清 是否结账 状态",
        ),
        except: /成交/,
        otherwise: [SETTLED, LEFT_TO_PAY, PAID_ON],
      },
      field("legacyNo", "原单号", "原单号 旧单号"),
      field("remark", "备注", `${NOTES} 说明备注`),
    ],
    widths: [16, 12, 20, 14, 12, 18, 20, 10, 10, 8, 10, 10, 10, 26, 12],
    examples: [
      [
        ...["YT2026001", "2026-01-05", HOSPITAL, "13800000001", "王主任", "标书装订", "", "A4 胶装", "", "本"],
        ...[10, 25, 250, 12, 250, 0, 0, 0, 250, 0, 0, "", 0, "微信", "微信零钱", "小周", "已结清", "", "老系统导入"],
      ],
      [
        ...["YT2026002", "2026-01-06", PRINT_SHOP, "", "", "", "", "写真喷绘", "", "平方米"],
        ...[3.5, 45, 157.5, 18, 157.5, 0, 0, 0, 0, 0, 0, "", 0, "月结挂账", "", "小周", "未结清", "", "挂账"],
      ],
    ],
  },
  openingReceivable: {
    description: "把旧系统里「截至某天还欠多少」一次性带进来；会生成一张只用于对账的期初单据。",
    fields: [
      namedUnit("customerName", "客户名称", `客户名称 客户单位 客户 单位名称 往来单位 欠款单位 ${NAMES_ELSEWHERE}`),
      except(
        PREPAID,
        remainder(
          "期末应收 期末欠款 剩余欠款 剩余 尚欠金额 尚欠 未收金额 未收款 未收 未付金额 未付款 未付 未还 未结金额 未结合计 净应收 应收账款 欠款合计 欠款余额 欠款金额 欠款 应收余额 期末余额 余额",
          "amount",
          "期初应收",
          "期初应收 应收余额 应收金额 应收款 欠款金额 欠款 未收金额 金额 应收",
        ),
        [OWED_SUM, ONLY_SUM],
      ),
      field("customerPhone", "联系电话", "联系电话 客户电话 电话号码 手机号码 电话 手机号 手机"),
      field("date", "期初日期", "期初日期 截止日期 对账日期 日期"),
      field("remark", "备注", NOTES),
    ],
    widths: [24, 14, 14, 14, 28],
    examples: [
      [HOSPITAL, 1200, "", THIS_DAY, "老账结转"],
      [PRINT_SHOP, 360.5, "", THIS_DAY, ""],
    ],
  },
  openingPrepay: {
    description: "客户账户里还剩的预存余额；只加余额，不产生资金流水（现金在账户期初里）。",
    fields: [
      namedUnit("customerName", "客户名称", `客户名称 客户单位 客户 单位名称 往来单位 ${NAMES_ELSEWHERE}`),
      except(
        OWED,
        remainder(
          "总余额 预存余额 预收余额 剩余金额 可用余额 期末余额 当前余额 账户余额 余额 还剩",
          "amount",
          "期初预存",
          "期初预存 预存余额 预存金额 预存款 预收余额 账户余额 余额 金额",
        ),
        [PREPAID_SUM, ONLY_SUM],
      ),
      field("customerPhone", "联系电话", "联系电话 客户电话 电话号码 手机号码 电话 手机号 手机"),
      dayOfBalance,
      field("remark", "备注", NOTES),
    ],
    widths: [24, 14, 14, 14, 28],
    examples: [
      [HOSPITAL, 500, "", THIS_DAY, "客户预交款"],
      [PRINT_SHOP, 200, "", THIS_DAY, ""],
    ],
  },
  accountBalance: {
    description: "填各账户在「期初日期」当天实际有多少钱，系统反推期初，之后的流水照常加减。建议最后一步做。",
    fields: [
      named("name", "账户名称", "账户名称 资金账户 账户 名称"),
      remainder(
        "当前余额 账户余额 期末余额 期末结余 账面余额 余额 结余",
        "balance",
        "当前余额",
        "当前余额 账户余额 余额 金额",
      ),
      dayOfBalance,
    ],
    widths: [24, 14, 14],
    examples: [
      ["现金抽屉", 3860.5, THIS_DAY],
      ["微信零钱", 12000, THIS_DAY],
    ],
  },
};

/** In the order in which they are offered. */
export const IMPORT_KIND_ORDER = Object.keys(KINDS) as readonly ImportKind[];

export const IMPORT_KINDS = Object.fromEntries(
  IMPORT_KIND_ORDER.map((kind) => [kind, { kind, label: IMPORT_KIND_LABELS[kind], ...KINDS[kind] }]),
) as Readonly<Record<ImportKind, ImportKindSpec>>;
