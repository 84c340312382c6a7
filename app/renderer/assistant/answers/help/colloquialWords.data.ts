import type { PageKey } from "../../../core/pageTitles";
import { listed } from "./helpRecords";

/** What people in the shop say, with the page that they mean. */
export const COLLOQUIAL_WORDS: Readonly<Partial<Record<PageKey, readonly string[]>>> = {
  new: listed(`开活 | 接活 | 开张单子 | 做什么的 | 制作内容 | 工期 | 交期 | 张数 | 本数 | 盒数 | 进价 | 点提 | 抽成 | 让点利
    上门客 | 门市客 | 定金 | 预付`),
  orders: listed("现结 | 当场付 | 收全款 | 一次付清 | 尾款 | 结款 | 退钱 | 清账 | 还账 | 作废 | 删单 | 审核 | 反审 | 待审"),
  receivables: listed("要账 | 拖了几个月 | 月结 | 次月结 | 限额 | 死账 | 赖账 | 这笔不追了"),
  statement: listed("催款单 | 欠款明细 | 发账单"),
  customers: listed(
    "甲方 | 渠道 | 账期 | 信用额度 | 税号 | 预存 | 储值 | 充值 | 同行价 | 客户分组 | 客户标签 | 打标签",
  ),
  quotes: ["八成"],
  quoteEdit: ["效果图"],
  invoices: listed("要票 | 给张票 | 专票 | 普票 | 电子票 | 加几个点 | 税点 | 给会计的表"),
  suppliers: listed("上家 | 纸商 | 欠上家"),
  purchases: listed("纸钱 | 进纸 | 拿货 | 补货"),
  expenses: listed("房租 | 水电 | 话费 | 运费 | 快递费 | 宽带 | 报销"),
  incomes: listed("卖废纸 | 卖废料 | 卖破烂 | 废纸 | 废品 | 回收站"),
  accounts: listed("零钱 | 抽屉里的现金 | 卡里还剩多少 | 待归集 | 扫码收钱 | 对公 | 老板私账"),
  products: listed("涨价 | 规格"),
  users: listed("师傅 | 加个人 | 开个账号 | 密码忘了 | 重置密码"),
  audit: listed("谁改过这单 | 谁删的单 | 留痕 | 改了什么 | 改过什么 | 删了什么"),
  settings: listed("提个建议 | 报个 bug | 反馈码"),
  dashboard: listed("今天做了多少 | 待收款"),
  reports: listed("这个月收了多少 | 赚了多少 | 净利润"),
};
