import { list } from "../../../core/reading/smallWords.data";

// The words of questions about the shop's records, by what they ask about. A word stands here once.

/** One word of each group: "能|可以 |再 赊|欠" are 能赊, 能再赊, 可以赊 and so on. */
const phrases = (...lines: readonly string[]) =>
  lines.flatMap((line) =>
    line.split(" ").reduce<string[]>((starts, ends) => starts.flatMap((start) => ends.split("|").map((end) => start + end)), [""]),
  );

/** What has been done, in all the forms that people give a verb: 卖了, 卖过, 卖的, 卖掉了. */
const done = (verbs: string) =>
  list(verbs).flatMap((verb) => list("了 过 过了 的 得 掉 掉了 走 走了 出去 出去了").map((end) => verb + end));
/** The same, with the bare verb. */
const verbs = (words: string) => [...list(words), ...done(words)];
/** 没结, 没付清, 未付款 */
const undone = (verbs: string) =>
  list("没 未 没有 还没有").flatMap((not) =>
    list(verbs).flatMap((verb) => ["", ...list("清 齐 全 掉 完 钱 账 款 到 回 回来 清钱 齐钱 的 过")].map((end) => not + verb + end)),
  );

/** 抽屉里, 微信里头 */
const inside = (places: string) => phrases(`|走 ${places} |里|里头|里面|上|上头|上面`);

export const QUESTION_WORDS = {
  // How it is asked
  much: list(`
    几个点 多少个点 多少点 不少 不少钱
    数量 总数量
    多少 多不多 有多少 加 加上 金额 总额 总数 总 数目 数额 几多 好多 钱数`),
  together: [...phrases("|全|都 加|合 一块|一块儿|起来|一起|在一起"), ...list("合 累计 合计 总计 一共 总共 共 拢共 总共有")],
  yuan: list("多少钱 多少元 多少块 多少块钱 几块钱 几块 几个钱 几毛 几多钱 好多钱 啥价钱"),
  list: list("分月报 列给我 报给我 列出 列出来 列一下 查 查一下 查查 查询 查下 找 找一下 找出 找找 看 看看 看一下 看下 显示 名单 名录 档案 情况 明细 清单 记录"),
  how: list("怎么样 咋样 怎样 总结 总结一下 小结 小结一下 汇报一下 概况 如何"),
  who: list(`
    边个 谁 给谁 给谁了 都有谁 有谁 哪位 哪些人 什么人 啥人 哪几位 哪个人`),
  whichOne: [
    ...phrases("哪|哪一|哪几 家 |客户|单位|公司 |的", "哪|哪一|哪几 个|位 客户|客人|单位|公司 |的", "哪些 客户|单位|公司|家"),
    ...list("哪一位 哪几个 哪边 哪一边 谁家"),
  ],
  what: [
    ...phrases("|有 哪|哪一|哪几 项|种|款|样|次|回|张|份|笔|类", "哪个|哪一个 |活|项目", "|有 什么|啥|哪些 |活|项目", "干 嘛|什么|啥 |的|用|用的"),
    ...list("叫啥 叫什么"),
  ],
  when: list("哪几天 哪几日 哪阵 是哪阵 什么时候 啥时候 几时 啥时 什么时间 哪会儿 哪一天的 哪天 哪一天 几号 几月几号 哪天来"),
  month: list("哪个月 哪几个月 哪个月份 几月 几月份 按月 各月"),
  // In what order
  most: [
    ...phrases("最 |快|凶|狠|猛|来钱|旺|忙|火|红火|多|好|大|高|畅销|受欢迎|好卖|厉害|强|勤|勤快|辛苦|卖力|能干", "卖|走 得|的 好|多|快"),
    ...list("好卖 畅销 热销 多 更多 更高 更大 多点 多一点 从高到低 从多到少 从大到小"),
  ],
  least: [...phrases("最 淡|冷清|惨|闲|少|低|小|差"), ...list("少 更少 更低 从低到高 从少到多 从小到大")],
  dearest: list("最贵 贵一点 更贵 哪个贵 哪种贵 哪样贵"),
  cheapest: list("最便宜 便宜 便宜点 便宜一点 更便宜"),
  longest: list("最久 最长 最长时间 时间最长 时间最久"),
  latest: list("最近 最新 近期 按时间 时间倒序 最近的"),
  earliest: list("日子最早 日期最早 时间最早 最早 时间正序 最老 最早的一批"),
  ranking: list("排个 排一下 排行 排行榜 排名 前几名 前几 名次 排个名"),
  first: list("前"),
  by: list("按 按照"),
  each: list("各 每个 每家 每位 每人 每种 各个 各自 分别"),
  grouped: list("汇总 统计 分组 统计一下 汇总一下"),
  // What is worked out of other figures
  average: list("平均 平均下来 均 客单价"),
  compared: list("咋比 怎么比 怎么会比 为啥比 为什么比 比 比起 相比 对比 赶上 赶得上 追上 比较 比一比 比一下 比较一下"),
  /** Against the same days of the year before. */
  yearOnYear: list("同比"),
  /** Between colleagues it is a comparison, else a debt. */
  /** Of two colleagues or months it is how much more one has, else what is still owed. */
  differs: list("差多少 相差 相差多少 差了多少 差多少钱 差几多 差多大"),
  /** Of goods it is their price: 画册比海报贵多少. */
  dearer: list("贵 贵了 贵不贵 贵多少 贵多少钱"),
  better: [
    ...phrases("好|多|高|涨|忙 |了|些|点 还是 差|坏|不好|少|低|跌|闲 |了|些|点"),
    ...list("是好是差 是好是坏 差吗 忙不忙 旺不旺 红不红火 好点 好一点 好些 强 强不强 高不高 涨没涨 涨没有 淡 旺 忙 闲 冷清 红火 好 好吗 涨 涨了 跌 跌了 增长 增长了 下降 下滑 增加 增加了 减少 减少了 高 低 差距 差别"),
  ],
  margin: list("毛利率 利润率 利率 毛利比例"),
  share: list("占 占了 占比 占到 比例 比重 几成 百分之几 百分之多少"),
  perOrder: list("一单 每笔 每笔单 一次 每次 每回"),
  daily: list("每天 每日 每一天 按天 日均 一天"),
  perMonth: list("月均 一个月 每个月 每月 每月份"),
  // What was done
  made: [...verbs("印 打 喷 搞 弄 做 干 接 拍 冲 晒"), ...done("整"), ...list("做了有 接活 印好 做好")],
  sold: [
    ...[...verbs("卖 卖出 销售"), ...done("销")],
    ...list("有没有人做 还有没有人做 有人做没 有人在做 卖得动 卖不卖得动 卖得出去 来钱 有人要 有没有人要 有人买 有没有人买 销量 卖到 走货 走了 走得 走掉 走掉了 出了 打了 晒了 印了 复印了 打印了 喷了"),
  ],
  bought: [
    ...phrases("在 我们|咱们|咱|店 |店|家|这|这儿|里 花 |钱|的钱|的|得|了"),
    ...verbs("买 买东西 拿东西 消费 照顾 照顾咱 照顾我们 照顾咱们 关照 捧场 包了 全包了 包圆了"),
    ...done("要 订 定 拿"),
    ...list("想订 要订 想要 想定"),
  ],
  /** 裁纸刀谁拿走了: of what nobody buys here it asks for something else. */
  taken: list("拿走 拿走了 拿走的 借走 借走了"),
  came: verbs("来 光顾 上门"),
  absent: [
    ...phrases("|多久|好久|很久|都|一次都|一次也|一回都 没|没有 |怎么|再 来|来做|上门|光顾 |过|了|的|东西", "都没|都没来|没来 做|下 |的", "|都|一直 没|没有 |来|来店里 开过|下过|订过|做过|买过|印过 单|单子|订单|东西"),
    ...list("没做过 不怎么来 不怎么来了 不来了 来得少"),
  ],
  ordered: [...verbs("开单 下单 接单 经手"), ...done("开 下 记 登记 接待"), ...list("开 开出 开张 开张了")],
  paid: [...verbs("付 交 付款 付钱 给钱 送钱 还钱 还款 交钱 领 领钱 打钱 打了钱 打过钱 打款 打了款 转钱 汇款 汇了款"), ...done("给 结 转 还"), ...list("付出 流出 已付 月付")],
  paidUs: phrases("给|付|交 了|过 我们|咱|咱们|店里"),
  /** 卖废纸 brings in money, too, and none for orders. */
  forOrders: phrases("收 |到|了|进来|回来|上来 |的 货款", "货款 收 了|到|到了"),
  received: [...verbs("收 收到 收款 收进 收回 到账 进账"), ...list("收入 收进来 收回来 收上来 收钱 进了账 打进来 打过来 打过来的 转过来 转过来的 转进来 转账进来 流入")],
  net: list("收到手 收到手的 到手 实际到手 实收 回款 已收"),
  spent: [...verbs("花 花钱 发生"), ...done("用 发"), ...list("吃掉 吃了 发 支付 出去 出去了 出账 搭进去 贴进去 砸进去 投进去"), ...phrases("出|出了 多少钱")],
  /** 电信一个月扣多少 is spent; what is taken off somebody's wages is in no record. */
  deducted: verbs("扣"),
  /** Of a machine: it is booked as 设备维修. */
  repaired: [...verbs("修 维修 保养"), ...list("修理 修机器 修打印机 修设备 维修费 修理费")],
  /** It is booked as 运费快递. */
  posted: [...verbs("寄"), ...list("寄东西 寄快递 寄件 发快递 发货")],
  machine: list("打印机 复印机 喷绘机 写真机 机器 设备 机子"),
  where: [...phrases("花|花在|花到|用在|用到 哪|哪里|哪儿|什么地方|啥地方|什么上 |了"), ...list("构成 分布 去哪了 去哪儿了")],
  restocked: [...verbs("送 送来 送过来 进货 采购 补货 拿货 送货"), ...done("补"), ...list("进货单 采购单 货款 进了货")],
  restockedSum: list("进货额 采购额 进货金额 进货总额 采购金额"),
  /** Money that has come in, where it names a purse; else goods. */
  cameIn: verbs("进"),
  // What is owed, and by whom
  owed: [
    ...undone("结 收 给 付 还 发 清 平"),
    ...undone("交").filter((word) => !/交的?$/.test(word)),
    ...list(`
    还该 还该着 挂出去 挂出去的 挂出去的账 还差不差 差不差 还欠不欠 欠不欠 欠 欠了 欠着 欠款 欠账 还欠 还欠着 欠得 欠的 总欠款 还差 差着 未结 没收回 没结账 挂账 赊 赊账 赊着 外债 欠钱 尾款
    尾巴 尾巴没清 尾账 尾数 账龄 老账 旧账 陈账 欠条 白条 挂着账 挂着 挂着的 赊出去 赊出去的 赊的
    赊了 赊了账 挂了 挂了账 挂的账 挂着的账 挂在账上 挂在账上的 欠下 欠下的 欠下来的 没把钱给 没把钱给齐 没把钱付清 拖 拖着 拖得 拖欠 欠钱不给 欠我钱`),
  ],
  /** Of the rent it is owed, and of a job still to be handed over. */
  unhanded: phrases("没|未|没有|还没|还没有 交|取|取走|来取|送|送走|拿走|来拿|做完|做好|印好|装好 |的"),
  /** 哪个月生意差 asks for the least, else it is what is still owed. */
  lacks: list("差"),
  /** Of some days it is what was sold, else what is still owed. */
  due: list("应收 应收款 应收账款 该收 该收多少 该收多少钱 该收的钱"),
  collect: list("要收 要收的 催账 催一催 催钱 收账 要账 讨账 讨债 要债 催款 催收 收尾款 收欠款 去收款 去收钱 去要钱"),
  /** 我得跟他要多少钱 */
  askedOf: phrases("跟|问|找|向 他|她|他们|人家 要|要多少|要多少钱|收多少|收多少钱"),
  owesUs: phrases("|别人|人家|外面 |还 欠|差|该 |着 我|我们|咱|咱们|店里 |的"),
  weOwe: phrases(
    "我|我们|咱|咱们|店里 |现在 欠|还欠 |别人|人家|外面|谁|哪家",
    "我们|咱|咱们 |还 没 付|结 |清|完 |的",
    "|还 欠|欠了|差 谁|别人|人家|外面|哪家|哪些",
  ),
  /** Of a customer it is what they owe, else what the shop has. */
  books: list("账"),
  onBooks: list("账上 账面 账面上"),
  payable: list("钱没付 钱要付 要付的钱 应付 应付款 应付账款 要付 该付"),
  // Figures of orders
  turnover: list("营业流水 营业额 营收 产值 生意 销售额 流水额 做的生意 业务量 营业收入 成交额"),
  /** What is left once the shop's own spending is taken off. */
  netProfit: list("赚了还是赔了 是赚了还是赔了 赔了还是赚了 赔没赔 净利润 净利 净赚 净赚了 纯利 纯利润 纯赚 能剩多少 能落多少 亏了还是赚了 赚了还是亏了 亏没亏 亏 亏了 亏钱 亏本 亏损 赔 赔了 赔钱 亏不亏 赚不赚 赚不赚钱 挣不挣 挣不挣钱 会不会亏 是亏是赚 赚没赚 挣没挣 赚没赚着钱 挣没挣着钱 赚没赚到钱 挣没挣到钱 赚着钱没 挣着钱没"),
  results: list("带来多少生意 业绩 业绩得"),
  profit: list("利润 毛利 毛利润 有得赚 有赚头 赚 赚了 赚的 赚头 赚钱 盈利 挣 挣了 挣的 挣钱"),
  cost: list("料钱 材料钱 材料费 成本 材料成本 成本价 进价 进货价 拿货价 批发价 出厂价 本钱"),
  refund: list("退 退的 退货 退过货 退了货 退过 退过款 退过款的 有退款 退款 退了 退钱 退了款 退掉 退出去"),
  overpaid: list("多收 多收了 多付 多付了 付多了 多给 多给了 收多了 多转 多转了 多打了 转多了"),
  commission: list("绩效 提成"),
  writtenOff: list("核销 核销了 坏账 坏账核销"),
  invoiced: list("票 的票 发票开 票开 票开给 开票 开了票 开了发票 已开票 已开发票 开发票 发票 开票了 开过票 开的票"),
  toInvoice: phrases("|发票|票 |还 没|没有|未 |给|给他|给人|给人家|给客户 开 |票|发票 |的", "待|等|等着|要|想要 开票|开发票|发票", "待|该|等着 开 |的"),
  // Records
  orders: list("大单 单数 单量 一张单 一张单子 单号 那笔 这笔 那单 这单 那张单 这张单 那张单子 这张单子 单子 订单 单据 账目单据 账目 工单 单 账单"),
  lines: list("那单里 那单里头 那单里面 那单都有 那单里头都有 单子里头 单据明细 订单明细"),
  customers: list("老客户 回头客 熟客 客户 客人 单位 人"),
  great: list("大客户 大户"),
  suppliers: list("供货商 供应商 供货单位 供应单位 供货的 厂家"),
  accounts: list("账户 资金账户 怎么付的 怎么给的 怎么收的 哪种方式 什么方式 付款方式 收款方式 用什么付的"),
  balance: list("余额 家底 手上 手头 手里 账上的钱 资金"),
  flows: [...list("流水 资金流水 收支 进出 进出账 收付"), ...phrases("进|进了|收|收了 多少|多少钱 |，|, 出|出了|付|付了 多少|多少钱")],
  expenses: list("支出 日常支出 开销 花销 费用 开支"),
  income: list("其他收入 别的收入 另外收入"),
  expires: list("快到期 快到期了 快过期 快过期了 过期 过期了 到期了 有效期 有效期到 还有效"),
  quotes: list("报给 报个价 报下价 报一下价 报了 报过 报过价 报了价 报的 报价单 报价 报的价 报出去的价 报过的价"),
  products: list("货品 产品 商品 东西 货 货物"),
  staff: list("店里的人 店里人 自己人 谁卖得 员工 店员 大家 伙计 仨人 俩人 他们仨 他仨 他们几个 哪个伙计 给员工 给店员 给大家 经手人 业务员 人员 同事 哪个员工 哪个店员 哪位员工 谁经手"),
  paidFor: list("多少钱进的 多少钱拿的 多少钱买的 多少进的 多少买的 多少拿的"),
  /** 开销最大的是哪块 */
  part: list("哪块 哪一块 哪块儿 哪方面 哪一方面 哪头 哪上面 哪些地方 什么地方 哪个方面"),
  fresh: list("新 新增 新增了 新增的 新加 新加了 新加的 新来 新来的 新建 新建了 新开发 新开发的"),
  called: list("叫 姓 名叫 叫做 名字叫 名字里有 名字带 带"),
  deliver: [
    ...phrases("要|该|得|来|赶着要|等着要|急着要 交|取|送|交货|交活|送货|交付 |的", "要|该 赶|出|做|做完 |的"),
    ...phrases("几点|几点钟 来|谁来|要| 取|拿|交|送|取货|交货|送货"),
    ...list("来拿 来取货 来取件 送到没 交货 交活 交件 交单 取货 取件 送货 交付 到期 赶着要 等着要 急着要"),
  ],
  kinds: list("类目 分类 类别 业务 种类 品类"),
  affords: list("预算 预算只有"),
  enough: phrases("够|够不够 |拿|卖|用|做|印|发|送|冲|抵", "够 |拿|卖|用 吗|不", "拿得出|拿不拿得出|凑得齐|凑得出 |来 |不|吗"),
  /** 快没货了 */
  scarce: [...phrases("快 没|没货|用完|卖完 |了", "要不要|用不用|该不该|该 补|补货|进货 |了", "缺货|没库存 |了"), ...list("没货了 要补货 要补货了 要进货了")],
  stock: [...phrases("有|有没有 现货|货", "仓库|库房|库|柜子|架子|货架|柜台 里|里头|里面|上"), ...list("现货 有没有现成的 库存 存货 仓库 库房 还有货 还有没有 还有没有货 有货吗 没货")],
  worth: list("值 值多少 值多少钱 值几个钱 值钱 压了多少钱 压着多少钱 压了多少货钱 压着多少货 压了多少货 占了多少钱 占用多少钱"),
  boughtAt: phrases("在|从 哪|哪儿|哪里 买|拿|进|买到 |的"),
  left: list("用掉没有 用掉了没有 用掉没 花掉没有 用完没有 用完了没 还在不在 还在吗 没用完 没花完 没用 剩得 落 落下 还落 剩得下 还能出 还能卖 还压着 压着 没出手 没卖掉 没卖出去 还有 还剩 剩 剩下 还剩下 剩的 剩余 剩了"),
  price: list("什么价位 啥价位 价位 特价 专属价 协议价 优惠价 折后 折后价 打完折 单价 标价 价格 售价 价钱 价 价格表 怎么卖 咋卖 怎么收费 怎么收钱 怎么算钱 怎么收 咋算 咋收 什么价 啥价 什么价格 要多少钱 要多少"),
  /** Of goods it is a price, of a customer what stands in their quote. */
  quoted: list("报价多少 报价多少钱"),
  /** Of goods they are a price, else what has been sold and taken. */
  sells: phrases("卖 多少|多少钱|几块|几块钱|几个钱|几毛|啥价|什么价"),
  charges: phrases("收|算|按 |他|他们|客人|人家|人 多少|多少钱|几块|几块钱", "报 他|他们|客人|人家 多少|多少钱"),
  contact: list("跟我们联系 跟咱联系 联系的 跟我们联系的 对接 对接的 联系人 找谁 谁联系 联系谁 找谁联系 跟谁联系 谁负责 叫什么名字 叫啥名字 怎么称呼"),
  address: list("地址 地址在哪 地址在哪里 地址在哪儿 地址是哪 在哪条路 送到哪 送哪 住哪"),
  discount: list("折扣 协议折扣 几折 打几折 打折 优惠"),
  overLimit: phrases("|还 能|可以 |再 |给他|给她|给他们|给人家|让他|让她|让他们|让人家 挂|赊|欠 |账|多少|多少账|多少钱", "|用|赊|欠|挂 超 |了|了没|了没有|没超|额", "欠|赊|挂 过|过了|得过 头 |了", "欠|赊|挂 超 |了 额|额度 |了", "超|超了|超出|超没超|超过|超过了 额|额度|信用额度 |了", "过|过了 额度|信用额度 |了"),
  credit: list("信用额度 额度"),
  overdue: [...phrases("过|超|超过|到 了| 账期|账期的"), ...list("逾期 逾期了 逾期的 逾期没付 过期没付 过期没给 过期没结 到期没付 到期没给 到期没结 账期到了 账期过了")],
  creditDays: [...list("月结 账期 账期多长 多少天账期"), ...phrases("能|可以 欠|赊|挂 多久|多少天|几天")],
  taxNo: list("税号"),
  invoiceTitle: list("抬头 开票抬头 发票抬头"),
  prepaid: [
    ...phrases("充|存 |在 我们|咱们|咱|店 |店|这|这儿|这里|里 |的", "充|存 |进来 |的 |钱|值", "存 |进来 了|过 |钱|值"),
    ...list("预存 预存款 预存余额 预付 预付款 储值 充值 卡里 卡上"),
  ],
  toppedUp: phrases("充 |进来 了|过 |钱|值"),
  phone: list("的号码 尾号 怎么联系 联系一下 的号 电话 电话号码 电话号 手机 手机号 手机号码 联系方式 号码 联系电话 打个电话 打电话 通个电话"),
  /** Since when somebody works in the shop. */
  hired: list("上班 来上班 来店里上班 来咱店 来我们店 入职 进店 来店里做"),
  waste: [
    ...list("废品 废纸 废料 卖废品 卖废纸 卖废料 卖纸箱 纸箱子 卖废纸的"),
    ...phrases("|来 收 废品|废纸|废料|纸箱|破烂 |的|的来了|了"),
  ],
  // Which of them
  settled: list("已结 已结清 结清 结清了 付清 付清了 收齐 收齐了 已收完 付过款 已付款 付过钱 现结"),
  partial: list("部分结清 结了一部分 付了一部分"),
  waiting: list("待审核 待审 没审核 未审核 没审"),
  approved: list("已审核 审核过 审过"),
  walkIn: list("没留名字 没留名 没登记 没登记的 没名字的 过路客 散户 散客 零售 没挂客户 未挂客户 门市客"),
  filed: list("有客户档案 有档案 挂了客户 对公客户"),
  vip: list("vip"),
  trade: list("同行"),
  normal: list("普通"),
  cash: inside("收银抽屉|现金|现钱|抽屉|钱箱|收银箱"),
  wechat: inside("微信"),
  alipay: inside("支付宝"),
  bank: inside("对公卡|公户|转账|刷卡|银行|银行账户|公账|对公账|对公|对公户|银行卡"),
  unused: list("停用 停用了 下架 下架了 不卖了 不用了 停了"),
  inUse: list("启用 上架 在卖 在用"),
  rejected: list("拒了 给拒了 黄了 没谈成 未成交 没成交 拒绝 拒绝了 没成"),
  accepted: list("成了 成了没 谈成 谈成了 做成 做成了 签了 定下来 定下来了 客户已确认 已确认 确认了 成交 成交了 接受了 接受 同意 同意了 答应 答应了 点头 点头了"),
  drafted: list("草稿"),
  sent: list("已报价 发出去的 发给客户"),
  follow: list("待跟进 跟进 要跟进 该跟进 需要跟进"),
  /** 工资不算进去 */
  except: list("减去 减掉 别的 其他 其它 其余 其他的 其它的 其余的 除了 以外 之外 除开 除去 除掉 除外 不算 不算上 不含 不包括 不包含 不要算进去 不算进去 别算进去 扣掉 刨掉 刨去 刨开 撇开 去掉"),
  /** 总共有多少钱，算上支付宝的: a part of what is asked for limits nothing, and no rule reads that. */
  including: list("算上 包括 包含 连同"),
  /** 只算今年的 tells what is said anyway. */
  only: list("光 光靠 光是 单单 只算 只看 只要 只查 光算 光看 单算 单看 就看 就算 单靠"),
  /** A file or paper, which pages make. */
  export: list("导出 导出来 导成 导成excel 导成pdf 下载 下载成 打印出来 打出来 生成excel 生成pdf excel pdf"),
  /** No record tells a reason, or when there was nothing. */
  why: list("怎么少了 怎么变少了 怎么回事 是怎么回事 少了是怎么回事 没开张 为什么 为啥 为何 咋会 怎么会 什么原因 啥原因"),
  again: list("再查一下 再查一遍 再查一次 重查 重新查一下"),
  /** 台历还有吗 asks for the stock. */
  more: list("就这些吗 还有吗"),
  everybody: list("全部 全部的 全店 所有 所有的 所有人 全体 外面 外头"),
  /** How long somebody has owed it is told by the oldest orders. */
  howLong: list("多久 多久了 多长时间 多长时间了 多少天 多少天了 几天了 几个月了"),
  /** The day of which the conversation speaks. */
  thatDay: list("那天 那一天 当天 当时 那个月 那一个月"),
  /** Of whom the conversation speaks. */
  he: phrases("他|她|他们|她们 |家|那|那边", "这|那 家|客户|个客户|个单位", "该客户"),
  /** Whose orders these are, only the one who asks can tell. */
  me: list("我"),
} as const;

const HOW_MANY = "(?:多少|几|好多)";
const YET = "(?:没有?|没得|不|吗|么|伐)";

/** 备注写的什么, 备注里有没有说啥 */
export const ASKS_REMARK = "备注(?:[里上]面?)?(?:有没有|[是写记说提了着的有些都]|什么|啥|来着|[没吗呢呀啊])+(?=[?？,，。!！\\s]|$)";

/** What is said in more ways than a list holds. The first that fits counts. */
export const QUESTION_PATTERNS = {
  /** 预存怎么只剩1700了, 花在哪了 */
  why: "怎么[只才就](?:剩下?|有)?|怎么[都又]?(?:没有?了|不对|变了)|(?<=预存款?都?)[花用][到在]?哪[儿里]?去?了?",
  /** It asks for a lower price, and for nothing in the records. */
  bargain: "(?:能不能|可不可以|能|可以)再?给?(?:便宜|优惠|少)[一点些]*",
  /** 哪家增长最快: no rule can tell it. */
  /** 谁没开单 is told by no order. */
  untold: "[打让]掉(?=多少(?:钱|$))|没有?[开接]单|(?:付款|[付给]钱|结账)[得的]?最?[快慢爽]|还的?(?:旧|老|[以之]前的)账|下[次回趟]|(?:增长|增加|涨|下滑|下降|跌|减少)得?最[快多狠大猛]",
  /** 跟上个月同一个时候比 */
  sameDays: "^的?这个?时候|同期|同一?个?(?:时候|时期|时段|时间段?|段时间|阶段)",
  /** 哪家做的金额大, but 大海报 is an article. */
  most: "大(?=[一点些呢呀啊]*(?:[?？,，。!！\\s]|$))",
  last: "(?:最近|最后|最新|上)[这那]?一?(?:张?单子?|张|笔|次|回|趟)|这[回趟](?!事)",
  /** 来过没 and 交了没有 ask, and deny nothing. */
  yet: `是不是(?=有)|${YET}[呀啊呢哦嘛噢]*(?=[?？,，。!！\\s]|$)`,
  /** 退过一回以后还剩多少 */
  refund: "退[过了][一两][次回趟](?:[之以]?后)?",
  /** 小李跟小陈谁开的单多，差几单 */
  compared: "差了?几(?=[单笔张个盒本](?!.*[没未欠]))",
  /** 账期多少天，过了没 */
  overdue: "(?<=^|[,，。\\s天])过了(?=没|吗)",
  /** 店里现在总共有多少钱 */
  balance: "店里?(?:现在|一共|总共|拢共|还)*有(?=多少钱)",
  /** 水电费最高的那个月 is no month that was told before. */
  month: "(?<=最.的?)那个?月份?|月份",
  /** 周老师是哪个学校的 */
  whichOne: "哪个(?=[要买订定拿]的)|哪[个家]?(?:学校|公司|单位|店|厂|医院|小区)的?",
  /** 恒丰耗材是供什么的 */
  restocked: "供(?=[什啥])",
  price: "多少(?=一[张本盒个套条包份块平米瓶])|每(?:[瓶盒张本包箱卷桶支袋令米平个套]|平米|平方)是?(?=多少|什么价|啥价|几[块毛])",
  /** 客人只带了两百，名片能印几盒 */
  affords: "(?:客[人户]|[他她我]|人家|对方|手[里头]|身上)+[就只](?:带了?|有|剩下?|肯[给出花])$",
  // 2月份的订单一共收了多少: of these orders, whatever else came in.
  net: "(?<=的(?:订单|单子?))(?:[一总]共)?收了",
  perOrder: "每一?[张笔]?(?:订单|单据|单子?(?!位))",
  payments: `${HOW_MANY}笔(?:钱|款|账)`,
  orders: `开的(?:订单|单子?)(?=(?:[一总]共)?收)|(?:有?哪些|有什么|有啥)(?:单子|订单|单据|工单|单(?!位))|哪一?(?:张单子?|张|单|笔)(?!最)|(?:多少|哪?几)(?:(?:张|个|笔)?(?:单子|订单|单据|单|活儿?)|笔)`,
  times: `${HOW_MANY}[次回趟]|次数`,
  people: `${HOW_MANY}(?:[个位家]?(?:客户|客人|人)|家|位)`,
  remark: `(?:付款|客户|送货)?(?:${ASKS_REMARK}|(?<![加填改写])备注(?=[?？,，。!！\\s]|$))|有(?:没有)?(?:什么|啥)?备注`,
  /** 今天退了多少款 asks for no kinds of goods. */
  yuan: "(?<=[收付退欠交还打转回][了过]?(?:客[户人])?)多少款",
  sorts: `${HOW_MANY}[种款]`,
  count: `${HOW_MANY}(?:个平方?米?|个(?!钱|点)|[张本份套盒条面包件只根卷瓶桶袋箱]|块(?!钱)|平?米|平方米?|平|样)`,
  /** 孙工来电话，问他们院里还差多少 */
  he: "(?:[他她]们|人家|[我你]们|咱们?)(?:学校|学院|院|公司|单位|厂|园|社区|医院)里?",
  sent: "没(?:给|有)?(?:个|任何)?(?:回[音复话信应]|答复|消息|动静|下文)",
  /** 小李一个月开多少钱, 上个月领了多少: it is booked as 员工工资. */
  wage: "(?:一个?月[开拿]|领[了过到走]*)(?=多少)",
  /** 这个月付过钱没有 asks what has come in, and 付了没有 what is open. */
  received: `[付给转打]过(?:钱|款)?${YET}(?=[?？,，。!！\\s]|$)`,
  /** 今儿头一单 */
  earliest: "从?(?:什么|啥)时候(?:开始|起)|(?:头|第)一(?:张单子?|单|笔|[次回趟]|个客[人户])",
  /** 最大的那笔 */
  oneOrder: "(?<=最[大高贵多]的?)(?:[那这]?(?:张?单子?|笔)|是哪一?(?:张单子?|张|单|笔))|哪一?(?:张单子?|张|单|笔)(?=最)",
  invoiced: "开了?(?:多少|几张)票",
  /** 今天还有几个活还没做, but 谁今年还没做过 */
  unhanded: "还没[做印装](?=[的呢啊]*(?:$|[?？,，。\\s]))",
  paidYet: `付了${YET}`,
  /** 票开了没: whoever asks wants to know what is still to be done. */
  toInvoice: `还?[没未]给(?:[他她]们?|人家)?发?票|要了?发?票[^,，]{0,3}[没未]给(?![钱款])|还?差(?:多少|几张)[没未]开票?|(?:发?票[开给](?:了|过了?)|开(?:发?票了|了发?票))${YET}(?![收结给付])`,
  owed: `(?<=谁的)钱还?没[付给结][清完齐]?|[没未]收(?:回来?|到|上来|进来)?的(?:货款|账款)|(?:(?:[结付收还两]清|[结付收还给]完[钱账款]?|[收付给]齐|账[清平])了?|(?:[结给收]|[给付收还]钱|结账|清|平|[结还]上)了)${YET}|[结付收还给]了?没[结付收还给][清完齐]?了?(?!开)`,
} as const;

export type Asked =
  | keyof typeof QUESTION_WORDS
  | keyof typeof QUESTION_PATTERNS
  | ("orderCode" | "phoneNumber")
  | ("paidBy" | "nothing")
  | ("goods" | "period" | "customer" | "supplier" | "colleague" | "account" | "category" | "payee" | "supply");

/** Words of the tables, with blanks or strokes between them. */
export const askedWords = (text: string) => text.split(/[ |]/).filter(Boolean) as Asked[];

/** What some of the words mean. */
export type ByWord<Value> = Readonly<Partial<Record<Asked, Value>>>;
