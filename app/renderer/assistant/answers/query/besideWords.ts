import { type Asked, askedWords } from "./questionWords.data";

// What words mean beside others.

/**
 * Whether all of these words are there. Of those with a stroke between them one is enough, and one behind a mark must not
 * be there.
 */
export const isAbout = (about: ReadonlySet<Asked>, words: string) =>
  words
    .split(" ")
    .filter(Boolean)
    .every((group) =>
      group.startsWith("!") ? !about.has(group.slice(1) as Asked) : askedWords(group).some((word) => about.has(word)),
    );

/** Words that mean something else beside others: then what stands last takes their place. */
const BESIDE: readonly (readonly [word: Asked, beside: string, instead: string])[] = [
  ["together", "", "much"],
  // 对公账户进了多少, 进了多少出了多少: money, and no goods.
  ["cameIn", "account|cash|wechat|alipay|bank|waste", "received"],
  ["cameIn", "spent !goods !supplier !products", "received"],
  ["cameIn", "", "restocked"],
  ["restockedSum", "", "restocked much"],
  // 打印机修过几回
  ["machine", "repaired", ""],
  ["machine", "category", ""],
  // 昨天接的活总共值多少钱
  ["worth", "made|ordered|sold|bought", "yuan"],
  ["differs", "colleague|turnover|results|profit|sold|received|spent|expenses|category", "compared much"],
  ["differs", "goods", "price"],
  ["deducted", "category|payee !colleague", "spent"],
  ["dearer", "goods", "price"],
  ["dearer", "", "better much"],
  ["differs", "", "owed much"],
  // 到手多少，欠着的不算
  ["except", "owed net", ""],
  ["owed", "net", ""],
  // 赊了几笔账, 这个月新挂的账, 幼儿园还有钱没付
  ["payments", "owed", "orders"],
  ["fresh", "owed", ""],
  ["payable", "customer", "owed"],
  ["left", "owed", ""],
  ["left", "except expenses|spent", ""],
  // 我报他多少, 让我看看营业额; but 我卖了多少 is about the one who asks.
  ["me", "!made !sold !ordered !commission !results !bought !paid", ""],
  // 小米粒幼儿园在我们这花了多少
  ["spent", "customer|walkIn !category !restocked !prepaid", "turnover"],
  ["taken", "!supply", "bought"],
  // 恒丰纸业今年送了几次货
  ["deliver", "supplier", "restocked"],
  // 昨天买的什么: without anybody who could have bought it, it was the shop.
  ["bought", "!customer !walkIn !who !whichOne !people !customers !goods !supplier !category !most !least", "spent"],
  // 华兴装饰那单谁接的, 谁提成最高, 谁业绩最好: a colleague.
  ["who", "customer made|ordered|sold|received !owed", "staff"],
  ["who", "commission|results", "staff"],
  // 几个伙计哪个开单最多
  ["what", "staff most|least", ""],
  ["whichOne", "commission|results", "staff"],
  // 小李开多少工资
  ["ordered", "category", "paid"],
  // 请客户吃饭花了多少
  ["customers", "category", ""],
  // 客户要发票还没开的有几单
  ["customers", "toInvoice orders", ""],
  // 房租一年要多少钱
  ["price", "category", "yuan"],
  // 还有哪些账单我们没付
  ["orders", "weOwe", ""],
  // 郭工订的东西一共多少钱: with the discount on the order.
  ["products", "customer bought|made much|yuan !what", ""],
  // 每回做画册要多少本
  ["perOrder", "goods count !average", "when"],
  // 除了散客还有谁来过
  ["walkIn", "except", "filed"],
  ["except", "filed", ""],
  // 今年一单都没下的客户
  ["orders", "absent", ""],
  // 今年来我们店里做过几次: nobody was taken on.
  ["hired", "!colleague", "came"],
  // 一次都没来过
  ["perOrder", "absent", ""],
  ["balance", "goods", "stock"],
  ["orders", "received|spent cash|wechat|alipay|bank|account", "payments"],
  ["flows", "period !expenses !latest", "flows much"],
  // 启明小学的单为什么还没付清 is answered by what is open, 为什么少了 by nothing.
  ["why", "owed !most !least", ""],
  ["quoted", "customer !goods", "quotes yuan"],
  ["quoted", "", "price"],
  ["more", "goods", "left"],
  ["more", "", "again"],
  // 还有哪些报价没回音
  ["left", "quotes", ""],
  ["howLong", "owed", "longest"],
  ["howLong", "absent|creditDays", ""],
  // 3/8那天谁来过
  ["thatDay", "period|customer|goods", ""],
  ["everybody", "", ""],
  ["only", "period|goods|customer|colleague|account|category", ""],
  // 黄书记问他们还欠多少
  ["he", "customer|supplier|colleague|customers|who|whichOne|commission|staff", ""],
  // 今年还有谁在做无纺布袋
  ["left", "who|whichOne !stock !prepaid !goods", ""],
  ["left", "who|whichOne goods made|sold|bought", ""],
  // 供电公司去年收了我们多少电费
  ["received", "payee", "paid"],
  // 何姐说早结清了，到底哪几单没给钱
  ["settled", "owed", ""],
  // 长城墨业的钱都付清了吧
  ["settled", "supplier|customer !orders", "owed"],
  // 有没有没付清的货款
  ["stock", "owed", ""],
  // 这两个月哪个月生意好
  ["better", "month|when|whichOne !compared !sameDays", "most"],
  // 上礼拜忙不忙，有多少单
  ["better", "orders|turnover|made|sold|received !compared !sameDays !most", ""],
  ["owesUs", "", "owesUs owed"],
  ["dearest", "", "dearest most"],
  ["cheapest", "", "cheapest least"],
  ["invoiced", "toInvoice", ""],
  // 启明小学账上多少钱 asks what the school owes, 账上多少钱 what the shop has.
  ["books", "customer", "owed"],
  ["books", "", ""],
  ["onBooks", "customer|owed", "owed"],
  ["onBooks", "", "balance"],
  // 房租要交多少
  ["deliver", "category", "paid"],
  ["deliver", "price|phone", ""],
  ["restocked", "phone|contact", ""],
  ["called", "contact|phone", ""],
  // 王芳手上收了多少钱
  ["balance", "colleague|received", ""],
  // 刨去料钱还能剩多少
  ["netProfit", "except cost", "profit"],
  // 毛利去掉开支
  ["expenses", "except profit", "netProfit"],
  ["profit", "netProfit", ""],
  ["except", "netProfit", ""],
  // 房租交了没 asks for the latest one, and 启明小学付了没 for what is left.
  ["paid", "yet customer", "owed"],
  ["received", "yet customer", "owed"],
  ["paidYet", "category", "paid last"],
  ["paidYet", "", "owed"],
  // 这个月卖多少钱 asks for no price.
  ["sells", "price", ""],
  ["sells", "goods !period !compared", "price"],
  ["sells", "", "sold yuan"],
  ["charges", "price", ""],
  ["charges", "goods !period", "price"],
  ["charges", "", "received yuan"],
  ["collect", "received", ""],
  ["collect", "", "owed"],
  ["askedOf", "goods", "price"],
  ["askedOf", "", "owed"],
  // 还该收多少
  ["due", "owed", ""],
  ["due", "period", "turnover"],
  ["due", "", "owed"],
  // 发工资出了多少
  ["sold", "category !goods", "spent"],
  // 胸牌发出去多少个, 过塑收了多少钱
  ["spent", "goods !restocked !yuan !supply", "sold"],
  ["received", "goods yet", "owed"],
  ["received", "goods !customer", "sold"],
  ["boughtAt", "", "bought whichOne"],
  // 刨掉成本还落多少
  ["cost", "except", "profit"],
  ["except", "profit !category !colleague !goods", ""],
  // 来买过几次
  ["came", "sold|made|bought|discount|prepaid|category", ""],
  // 寄东西花了多少
  ["products", "category", ""],
  // 在长城墨业拿了多少钱的货
  ["bought", "supplier", "restocked"],
  // 今天谁付了钱
  ["paid", "paidBy", "received"],
  ["paidBy", "", ""],
  // 彩打一张几块
  ["count", "price !much !yuan goods", ""],
  // 最近啥卖得好 is told of the last weeks.
  ["latest", "period", ""],
  // 卖一盒名片赚多少, 台历一本卖几个钱
  ["sold", "price !period", ""],
  ["made", "profit price", ""],
  // 启明小学最近买了啥 is about the last time, 最近啥卖得好 about the last weeks.
  ["latest", "customer what", "last"],
  ["scarce", "", "stock least"],
  // 进账多少，出账多少
  ["expenses", "received !category", "flows"],
  ["spent", "received !restocked !customer", "flows"],
  ["received", "flows", ""],
  ["paidFor", "", "cost yuan"],
  // 报价成交了吗 wants to know what has become of it.
  ["accepted", "quotes yet", ""],
  ["accepted", "!quotes", ""],
  ["rejected", "quotes yet", ""],
  ["credit", "customer left|owed", "overLimit"],
  // 最多能挂多少账
  ["most", "overLimit", ""],
  ["credit", "overLimit", ""],
];

/** The words as they are meant together. */
export function meantTogether(about: Set<Asked>): Set<Asked> {
  for (const [word, beside, instead] of BESIDE) {
    if (!about.has(word) || !isAbout(about, beside)) continue;
    about.delete(word);
    for (const other of askedWords(instead)) about.add(other);
  }
  about.delete("yet");
  return about;
}
