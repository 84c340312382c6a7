// The small words of everyday Chinese, by what they are. They carry nothing, so that no answer has to wait for them.

const list = (words: string) => words.split(/\s+/).filter(Boolean);

/**
 * Words that look as small and change what is meant: what is not, how far, against what, in what order, which of them. No
 * small word may be one of these; a sentence that holds one is not understood until somebody reads it.
 */
export const TELLING_CHARACTERS = "不没未别除超净新旧老只光仅率比倍半均共差剩最第";

export const SMALL_WORDS = [
  // 那面锦旗, 这批货
  ...list("个 些 面 张 套 批 盒 份 条 幅 块 把 件 堆 摞 根 卷 台 种 样 次").flatMap((unit) => [`那${unit}`, `这${unit}`]),
  ...list(`
  吗 伐 呢 啊 呀 吧 哦 噢 喔 嗯 哈 嘛 呗 啦 咯 喽 哩 哇 嘞 哎 诶 喂 嗨 来着 似的 的话 之类 之类的 等等 而已 罢了
  的 地 得 了 着 过 所 之 们 些 些个 一些
  平时 平常 有点 款子 铜钿 趴着 躺着 攒了 攒 前前后后 在咱这 在咱这儿 在我们这 在我们这儿 那儿 哈 伐 报个数 给个数 帮我看哈
  在吗 我是 发我 发我一下 发给我 回我 回我一下 之前 以前 原来 当初 先前 客户问 客人问 客户发来的 客人发来的 微信问
  我怎么回 怎么回他 怎么回人家
  请 请问 麻烦 麻烦你 麻烦您 劳驾 拜托 谢谢 谢了 多谢 辛苦 辛苦了 打扰 打扰一下 你好 您好 师傅 美女 帅哥 亲
  我得 我该 我应该 我能 我可以 帮 帮我 帮忙 帮个忙 给我 替我 跟我 跟我说 我要 我想 我想知道 我想问 想 想知道 想问 想问下 想问一下 知道 晓得 记得
  问 问下 问一下 问问 说 说说 说下 说一下 说声 讲 讲讲 讲一下 告诉 告诉我 告诉我一声 报 报给我 报下 报一下 报一报 念 念一下 算 算下 算一下 算算 算算看
  瞧 瞧瞧 瞧一下 瞅 瞅瞅 瞅一眼 看一眼 看一看 翻 翻翻 翻一下 调 调一下 调出来 拉 拉一下 拉出来 说个数 给个数 给个准数 催一下 催催
  我们 咱 咱们 你 您 你们 它 它们 自己 人家 这 那 这个 那个 这些 那些 这边 那边 那头 这里 那里 这儿 那儿 那块 这块 该 此
  是 有 在 要 会 能 能够 可 可以 应该 应当 需要 打算 准备 拿 拿到 拿得到 能拿 到 到手 成 成了 算是 属于 叫 叫做
  去 去了 起来 出来 出去 进来 进去 过来 过去 过去了 回来 上去 上来 下去 下来
  都 也 又 就 才 还 已 已经 再 可能 也许 好像 似乎 大概 大约 约 大致 粗略 基本 基本上 一般 通常 到底 究竟 其实 实际 实际上 具体 准确 确切 真的 真正
  全部 全部的 全都 所有 所有的 统统 总体 整个 整体 总的 总的来说 反正 总归 那么 然后 所以 因为 但是 可是 而且 并且 且 或 或者 还是 和 跟 与 同 及 以及
  为 为了 对 对于 关于 向 往 由 从 自 给 让 被 把 将 用 以 替 于
  现在 目前 眼下 当前 如今 到现在 到目前 到目前为止 目前为止 为止 截止 截至 以来 至今 那天 那一天 当天 时 之间 当中 中 内
  平时 平常 平日 往常 店里头 铜钿 钞票
  店 店里 本店 我店 我们店 咱们店 门店 店铺 铺子 里 里面 里头 外面 外头 在外面 在外头 上 下 一下 一下子 一会儿 会儿
  个 名 位 家 笔 张 条 种 样 款 次 份 元 块 钱 费 账 活 活儿 一个 全店 数字 数据 事 事情 东西儿
  主要 多久 多长 多长时间 几天`),
];

/** Small where something is asked, and nowhere else: 有没有, 换成老王的呢. */
export const ASKING_TAGS = list("老板 老板娘 换成 换到 是不是 有没有 对不对 行不行 好不好 知不知道 能不能 可不可以 差不多 统共 拢共 一共有");
