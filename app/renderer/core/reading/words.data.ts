/*
 * Holds the fixed vocabulary of the sentence reader as plain data: lists of articles, crafts and
 * papers, a table of other names for articles, and WORDS, which ties everyday words to a meaning.
 * A list is split at whitespace, so line breaks inside one carry nothing and no entry can hold a
 * space. The table of names works one way only: 装订 leads to 胶装, but 胶装 has no entry that leads
 * back, so a pair that should work both ways, like 横幅 and 条幅, needs two entries.
 */
import type { Meaning } from "./pieces";
import { list, SMALL_WORDS } from "./smallWords.data";

// The words that mean the same in every sentence. Of equally long ones the first counts.

/** What such shops work on and with. A price list may lack it, and whoever asks for it must be told. */
export const ORDER_MATERIAL_WORDS = list(`
  KT板 雪弗板 雪浮板 亚克力 铝塑板 灯箱布 喷绘布 写真布 单孔透 单透贴 单透 车贴 不干胶 背胶 反光膜 磁贴 无纺布 帆布 皮革 木板 照片 相纸 铜版纸 彩喷纸 展板 展架
  易拉宝 横幅 条幅 锦旗 名片 标签 画册 宣传册 折页 标书 信封 信纸 文件袋 手提袋 胸牌 奖牌 水晶字 灯片 海报 蓝图 白图 晒图 图纸 彩色打印 黑白打印`);
/**
 * What is done to an article rather than the article itself. 铁圈 stands here, while 铁圈装订 is among
 * the goods below.
 */
export const ORDER_CRAFT_WORDS = list(`
  覆膜 过塑 哑膜 亮膜 装裱 裱板 包边 锁边 缝边 打孔 打扣 裁切 裁边 切边 拼接 UV 烫金 压痕 模切 装订 胶装 骑马钉 铁圈`);
/**
 * Some of these are bare variants that OTHER_NAMES leads on to a common word: 单页 and 传单 to 宣传单,
 * 塑封, 封塑 and 过胶 to 过塑.
 */
export const OTHER_GOODS = list(`
  打印 复印 扫描 叠图 写真 喷绘 设计 排版 制版 刻字 旗帜 宣传单 单页 传单 铁圈装订 无线胶装 灯箱 发光字 加急费 打印纸 贴纸 门头 招牌 印章 证书 塑封 封塑 过胶 棉布 麻布
  合同章 财务章 发票章 法人章 二维码 二联单 三联单 四联单 科室牌 指示牌 警示牌 标识牌 标志牌 铭牌 车位牌 楼层牌 宣传牌 广告牌 授权牌
  手机壳 马克杯 抱枕 相框 请帖 喜帖 家谱 族谱 号码布 对联 扇子 文化衫 T恤 挂历 优惠券 代金券 会员卡 门票 入场券 请柬 邀请函 贺卡 书签 钥匙扣 绶带 奖杯 换画面 地贴 墙贴 窗贴 吊牌 吊旗 刀旗`);
/** What customers have printed, scanned and bound. A shop sells none of it. */
export const PAPERS = list(`
  资料 文件 文档 材料 图册 底稿 图纸 标书 合同 论文 简历 试卷 卷子 教材 讲义 说明书 书稿 课件 作业 表格 通知 图片 稿子 证件 施工图 竣工图 平面图
  结构图 建筑图 水电图 电气图 给排水图 暖通图 总平图 总图 立面图 剖面图 大样图 节点图 效果图 底图 计划 方案 报告 进度表 准考证 通讯录
  ppt 教案 聊天记录 会议记录 签到表 报名表 登记表 起诉状 答辩状 判决书 卷宗 乐谱
  工程图 身份证 户口本 结婚证 毕业证 学位证 房产证 驾驶证 行驶证 营业执照 护照 病历 通知单`);

/** What else a price list may call it. */
export const OTHER_NAMES: Readonly<Record<string, readonly string[]>> = {
  KT: list("KT板"),
  装订: list("胶装 骑马订 铁圈 线圈 精装 平装 订书"),
  打印: list("复印 彩打 黑白"),
  复印: list("打印"),
  覆膜: list("过塑 哑膜 亮膜"),
  设计: list("排版 制版"),
  晒图: list("蓝图"),
  横幅: list("条幅"),
  条幅: list("横幅"),
  横额: list("横幅 条幅"),
  布标: list("横幅 条幅"),
  喷绘布: list("喷绘"),
  塑封: list("过塑"),
  封塑: list("过塑"),
  过胶: list("过塑"),
  单页: list("宣传单"),
  传单: list("宣传单"),
  名片: list("卡片"),
  卡片: list("名片"),
  打印纸: list("复印纸"),
  贴纸: list("不干胶 标签"),
  CAD图: list("CAD蓝图 蓝图"),
  公章: list("印章"),
  图章: list("印章"),
  胸卡: list("胸牌 工牌"),
  工牌: list("胸牌 胸卡"),
  工作证: list("胸牌 胸卡 工牌"),
  台签: list("桌牌 席卡"),
  席卡: list("桌牌 台签"),
  桌签: list("桌牌 台签 席卡"),
  单透贴: list("单孔透 单透"),
  单透: list("单孔透"),
  环保袋: list("无纺布袋 帆布袋"),
  纸袋: list("手提袋"),
  DM单: list("宣传单"),
  宣传册: list("画册"),
  小册子: list("画册 宣传册"),
  册子: list("画册 宣传册"),
  优盘: list("U盘"),
  寸照: list("证件照"),
  一寸照: list("证件照"),
  两寸照: list("证件照"),
  登记照: list("证件照"),
  签证照: list("证件照"),
};

/**
 * The type is taken from Meaning, so a deed that Meaning does not know fails to compile. The
 * choice matters to corrections: slips.ts lets a "make" or "change" piece stand between newly said
 * values.
 */
const deed = (deed: Extract<Meaning, { kind: "deed" }>["deed"]): Meaning => ({ kind: "deed", deed });
/**
 * Typed like deed. In slips.ts a "next" piece ends a clause, and a "more" piece ahead of the new
 * words keeps them from replacing anything: in 名片5盒，等一下，再加两张海报 the 再加 leaves the five boxes alone.
 */
const link = (link: Extract<Meaning, { kind: "link" }>["link"]): Meaning => ({ kind: "link", link });

/**
 * Order counts where a word stands in two rows: 需要 is "make" and 应该 is "change" though both are
 * small words too, because SMALL_WORDS comes near the end. The row of unknown words relies on the
 * longer word winning: 结婚 must not be read as 结, a payment, nor 加厚 as 加, something more. The
 * "next" row is split at single spaces instead of by list, which would swallow the line break that
 * is one of its entries.
 */
export const WORDS: readonly (readonly [words: readonly string[], meaning: Meaning])[] = [
  [list("各 各要 各来 各做 都 均 分别 每样 每种 各自 都要"), link("each")],
  [list("一共 总共 共 合计 总计 共计 合计金额 总金额 总价 一共要 总共要 加一块儿"), link("total")],
  ["和 跟 以及 还有 另外 与 及 , ， 、 ; ； 。 … …… \n +".split(" "), link("next")],
  [list("顺便 顺手 顺带 顺道 再多 再加 外加 加上 多加 增加 还要 还需要 还想要 再来 再要 再做 再印 再打 补充 增添 加"), link("more")],
  [["旗"], { kind: "goods", word: "旗帜" }],
  [list("的 其中"), link("of")],
  [list("不要 不用 别用 别按 不是 不再是 不印 不做"), link("not")],
  [list("封面 封皮 封底 扉页"), link("part")],
  [list(`
    做 制作 开 列 拟 草拟 起草 出 印 印刷 打 出图 打样 加工 定做 定制 订做 订制 订 要 要了 订了 定了 想要 需要 要做
    来 切 雕 覆 裱 晒 刻 弄 搞 喷 拿 重做 重印 重打 重弄`), deed("make")],
  [list("报价 报个 报个价 报价单 价格表 报下价 报一下价"), deed("quote")],
  [list(`
    是哪天 是什么时候 是啥时候 是几号 多少 多少钱 什么价位 啥价位 几笔 几单 几个 几张 几本 几项 几份 哪些 哪个 哪家 谁 列出 列一下 有哪些 名单 余额 统计 查一下 查查 排行 排名 怎么
    如何 在哪 哪里 怎样 步骤 流程 教我 区别 差别 对比 哪个好 哪种好 优缺点 是什么 啥意思 有必要 值得 需不需要 用不用 合适
    得多还是 得少还是 多还是 伐 多厚 多宽 多大 多长 多高 够不够 能不能 可以吗 吗 什么 为什么 啥 咋 开票 开发票 库存 单据 订单 账目 流水 明细 记录
    营业额 营收 赚钱 利润 毛利 成本 提成 绩效 应收 应付 怎么卖 咋卖 咋个卖 怎么收 怎么收费 怎么收钱 怎么办 要不要 应不应该 可不可以
    如何解决`), { kind: "asks" }],
  [list(`
    打印机 复印机 印刷机 喷绘机 写真机 刻字机 覆膜机 装订机 机器 了 错 坏 没 送来 到货 停用 成交 仓库 库里 剩 剩下 还剩 借 借给 取走 拿走 搬走 提走 用了 做了
    好了 不干了`), { kind: "tells" }],
  [list("买 采购 花 花了 花掉 买了 支出 打车 打了车 打了个车 加油 报销 进 进了 进的 进来 进货 拿货 补货"), deed("buy")],
  [list("付 付了 付掉 付给 付款 支付 捐 捐了 赔 赔了 扣了 给了 交 交了 交给 缴 转给 转了 转 结了 结给 发工资 发奖金 发了 发出去 发 现结 现付"), deed("pay")],
  [list("卖 卖了 卖掉 返点 返利 返了 补贴 卖废品 卖废纸 收废品 废品 废纸 收入 进账 返现 红包 出租 转租"), deed("earn")],
  [list("收到 收款 收了 打款 汇款 转来 到账 打过来 还了 还清 还"), deed("receive")],
  [list("欠 欠着 赊 挂账 未付 没付 没给 没交 没发 还没 还没发 还没付 还没给 还没交 先欠 还差 还差着 差着 再给 再付 再发 再结 回头给 晚点给 月底给 月底付 月底结 少付 多付 欠付 拖欠 两清"), deed("owe")],
  [list("充 充了 充值 充卡 储值 存了 存进 往里存 再存 预存了"), deed("top up")],
  [list("退 退了 退款 退钱 退给 退他 退还"), deed("give back")],
  [list("记一笔 还没记 还没有记 还没入账 还没有入账 记一下 记个账 记个帐 记账 登记一笔 登记一下 登记下 记上"), deed("book")],
  [list(`
    改 改成 改为 设置 设成 换成 调成 调到 改到 加到 减到 改价 调价 变成 应该是 应该 不对 错了 说错了 才对 提前 推迟 延后 定在 安排在
    调整 按 不要那么多 不要这么多 不用那么多 要不了那么多 用不了那么多`), deed("change")],
  [list("去掉 删掉 删除 删了 别要 减去 移除 取消 不做了 不印了 不要了"), deed("remove")],
  [list(`
    大于 小于 上百 上百块 上千 上千块 上万 上万块 超过 低于 高于 多于 少于 以上 往上 往下 不到 预算 接近 凑到 凑够 大约 大概 不超过 不要超过 别超过 控制在 以内 之内 以下
    左右 上下 封顶 出头 预算改成 预算改为`), { kind: "limit" }],
  [list("涨 涨价 调高 上调 提高 涨到 加价 贵一点 贵点 多一点 翻倍 加倍 翻一倍 翻一番 翻番 加一倍 多一倍"), deed("raise")],
  [list("降 降价 调低 下调 降到 降低 减 减掉 减少 少做 少要 少印 便宜 便宜点 便宜一点 少一点 打折 折扣 优惠 优惠点 优惠一点 少收"), deed("lower")],
  // What nobody sells, spends or prints, though a part of the word says so.
  [list("不错 宣传栏 公告栏 招牌菜 招牌饭 结婚 结果 结束 结实 充电宝 充电器 充电线 充电桩 外卖 花呗 信用卡 报纸 早餐费 公交 交通 交警 退休 付费 借书 花篮 花圈 花店 花镜 开票软件 进度 进口 进门 进场 加固 加厚 加粗"), { kind: "unknown" }],
  // What people say by habit, and what only tells how the next figure is meant.
  [list(`
    帮我们 帮咱 帮 给我们 给咱 给 请 老板 老板娘 有人 有客户 客户 客人 顾客 散客 我 你 他 她
    那啥 那 这 就 先 再 也 是 用 在 他们 她们 重新 把 呗 吧 啊 呀 哦 噢 嗯 哎 诶 喂 啦 哈 呢 差不多 不好意思 对不起 抱歉 急 加急 尽快 急用
    客户单位 客户名称 客户名 二手 交期 交货 取件 取货 送货 送过去 送过来 催 发货 日期 时间 算 送给 送到 送去 寄给 寄到 发给
    要的 内页 内芯 内文 正文 备用 存档 留底 备份 四周 四边 四角 一样 同样 内容 尺寸 规格 大小 数量 每个 每张 一式 纸 贴 单 单子 张 份 本 块 个 条 套 盒 面 幅 只`), { kind: "filler" }],
  // A single character may be a part of what is said: 去 in 去长沙, 费 in 电费.
  [SMALL_WORDS.filter((word) => word.length > 1), { kind: "filler" }],
  [Array.from("×x*.!?？:：()（）「」“”\"'~-/"), { kind: "filler" }],
];
