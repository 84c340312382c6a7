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

type Beside = readonly (readonly [words: string, beside: string, meant: string])[];

/** Words that mean something else beside others, or always. */
const MEANT: Beside = [
  // 对公账户进了多少, 进了多少出了多少: money, and no goods.
  ["cameIn", "account|cash|wechat|alipay|bank|waste", "received"],
  ["cameIn", "spent|yuan !goods !supplier !products !restocked", "received"],
  ["cameIn", "", "restocked"],
  ["restockedSum", "", "restocked much"],
  // 昨天接的活总共值多少钱
  ["worth", "made|ordered|sold|bought", "yuan"],
  // 小李干了多久了, 谁干得最久
  ["made|came", "staff longest", "hired"],
  ["made|came", "colleague howLong", "hired"],
  ["unhanded", "category|payee", "owed"],
  ["unhanded", "", "deliver"],
  ["lacks", "turnover|results|profit", "least"],
  ["lacks", "", "owed"],
  [
    "differs",
    "compared|better|made|colleague|average|turnover|results|profit|sold|received|spent|expenses|category",
    "compared much",
  ],
  ["differs|dearer|askedOf", "goods", "price"],
  ["dearer", "", "better much"],
  ["differs", "", "owed much"],
  ["askedOf", "", "owed"],
  ["deducted", "category|payee !colleague", "spent"],
  // 赊了几笔账, 幼儿园还有钱没付
  ["payments", "owed", "orders"],
  ["payable", "customer", "owed"],
  // 小米粒幼儿园在我们这花了多少, 哪个客户花钱最多
  ["spent", "customer|walkIn|paidBy !commission !quotes !category !restocked !prepaid !phone", "turnover"],
  // 李姐面馆微信付的有多少
  ["paid", "customer !supplier !payee !colleague !refund !me !received", "received"],
  ["taken", "!supply", "bought"],
  // 谁家的报价单快到期了
  ["deliver", "quotes", "expires"],
  // 无纺布袋跟手提袋哪个剩得多
  ["what|most|least", "goods left|stock what most|least", "each"],
  // 什么东西好卖, 哪样货走得快: of the price list itself only the dearest is asked for.
  [
    "most",
    "products !dearest !cheapest !stock !left !price !quoted !cost !profit !netProfit !restocked !supplier !bought !customer !who !whichOne !people !customers",
    "most sold",
  ],
  [
    "least",
    "products !dearest !cheapest !stock !left !price !quoted !cost !profit !netProfit !restocked !supplier !bought !customer !who !whichOne !people !customers",
    "least sold",
  ],
  ["overdue", "quotes", "expires"],
  ["toppedUp", "", "prepaid received"],
  // 恒丰纸业今年送了几次货
  ["deliver", "supplier", "restocked"],
  // 房租一年要交多少
  ["deliver", "category", "paid"],
  // 今年拿了多少钱的货
  ["bought", "products yuan|much !customer !walkIn !who !whichOne !people !customers !goods !most !least", "restocked"],
  // 昨天买的什么: without anybody who could have bought it, it was the shop.
  ["bought", "!customer !walkIn !who !whichOne !people !customers !goods !supplier !category !most !least", "spent"],
  // 谁提成最高, 谁业绩最好: a colleague.
  ["who|whichOne", "commission|results", "staff"],
  // 房租一年要多少钱
  ["price", "category", "yuan"],
  // 墨水多少钱一瓶: what it was the last time.
  ["price", "supply !period", "price last"],
  // 每回做画册要多少本
  ["perOrder", "goods count !average", "when"],
  // 除了散客还有谁来过
  ["walkIn", "except", "filed"],
  // 今年来我们店里做过几次: nobody was taken on.
  ["hired", "!colleague !staff", "came"],
  ["balance", "goods", "stock"],
  ["quoted", "customer !goods", "quotes yuan"],
  ["quoted", "", "price"],
  ["more", "goods", "left"],
  ["more", "", "again"],
  ["howLong", "owed", "longest"],
  // 长城墨业的钱都付清了吧
  ["settled", "supplier|customer !orders", "owed"],
  // 这两个月哪个月生意好
  ["better", "month|when|whichOne|staff !compared !sameDays", "most"],
  ["owesUs", "", "owesUs owed"],
  ["dearest", "", "dearest most"],
  ["cheapest", "", "cheapest least"],
  // 启明小学账上多少钱 asks what the school owes, 账上多少钱 what the shop has.
  ["books|onBooks", "customer", "owed"],
  ["onBooks", "owed", "owed"],
  ["onBooks", "", "balance"],
  // 名片和画册哪个挣钱
  ["profit", "goods what !much !yuan !least", "profit most"],
  // 彩打到底赚不赚钱
  ["netProfit", "goods", "profit"],
  // 刨去料钱还能剩多少, 毛利去掉开支
  ["netProfit", "except cost", "profit"],
  ["expenses", "except profit", "netProfit"],
  ["cost", "except", "profit"],
  // 收了多少，欠的不算; 这个月开销多少，没付的不算
  ["owed", "except expenses|category", "settled"],
  ["received|turnover|sold|made", "except owed !goods", "net"],
  // 昨天转了500，到账没 asks what has come in, and not what is open.
  ["yet|paid", "received paid customer period", ""],
  // 房租交了没 asks for the latest one, and 启明小学付了没 for what is left.
  ["paid|received", "yet customer", "owed"],
  ["paidYet", "category", "paid last"],
  ["paidYet", "", "owed"],
  // 这个月卖多少钱 asks for no price.
  ["sells|charges", "goods !period !compared", "price"],
  ["sells", "", "sold yuan"],
  ["charges", "", "received yuan"],
  // 名片5盒，一共要收多少钱
  ["collect|yuan", "collect yuan goods !customer !period !who !whichOne !people", "price"],
  ["collect", "", "owed"],
  ["due", "", "owed"],
  // 发工资出了多少
  ["sold", "category !goods", "spent"],
  // 对公账户这个月出了多少钱
  ["sold", "account|cash|wechat|alipay|bank !goods !customer", "spent"],
  // 胸牌发出去多少个, 过塑收了多少钱
  ["spent", "goods !restocked !yuan !supply", "sold"],
  ["received", "goods !customer", "sold"],
  ["boughtAt", "", "bought whichOne"],
  // 在长城墨业拿了多少钱的货
  ["bought", "supplier", "restocked"],
  // 今天谁付了钱
  ["paid", "paidBy", "received"],
  // 付了钱没开票的有谁
  ["paid|received", "toInvoice|invoiced !much !yuan !when !last", "settled"],
  // 启明小学最近买了啥 is about the last time, 最近啥卖得好 about the last weeks.
  ["latest", "customer what !period", "last"],
  ["scarce", "", "stock least"],
  // 对公账户这个月支出多少
  ["expenses", "account|cash|wechat|alipay|bank !received", "spent"],
  // 今天现金抽屉出去多少钱: all that left it, also what customers got back.
  ["spent", "account|cash|wechat|alipay|bank !received !category !payee !customer", "paid"],
  // 进账多少，出账多少
  ["expenses", "received !category !except", "flows"],
  ["spent", "received !restocked !customer", "flows"],
  ["paidFor", "", "cost yuan"],
  ["credit", "customer left|owed|enough", "overLimit"],
  // 有没有谁欠得比额度还多
  ["credit|compared|most", "credit compared owed", "overLimit"],
  ["together", "", "much"],
];

/** What tells nothing more beside other words. */
const SAID: readonly (readonly [words: string, beside: string])[] = [
  ["everybody|books|paidBy", ""],
  // 到手多少，欠着的不算
  ["except", "owed net"],
  ["except", "settled expenses|category"],
  ["owed", "net"],
  // 还有没有没付清的货款, 这个月新挂的账; 何姐说早结清了，到底哪几单没给钱
  ["fresh|left|stock|settled", "owed"],
  // 今天还有几单没取
  ["left", "deliver"],
  // 还有哪些报价没回音, 今年还有谁在做无纺布袋
  ["left", "quotes"],
  // 今天谁没给够钱
  ["enough", "owed who|whichOne !credit"],
  ["left", "except expenses|spent"],
  ["left", "who|whichOne goods made|sold|bought"],
  // 我报他多少, 让我看看营业额; but 我卖了多少 is about the one who asks.
  ["me", "discount"],
  ["me", "!made !sold !ordered !commission !results !bought !paid"],
  // 黄书记问他们还欠多少, 3/8那天谁来过
  ["he", "customer|supplier|colleague|payee|customers|who|whichOne|commission|staff"],
  ["thatDay", "period|customer|goods"],
  ["only", "period|goods|customer|colleague|account|category|owed|toInvoice|settled"],
  // 打印机修过几回, 请客户吃饭花了多少, 寄东西花了多少
  ["machine|customers|products", "category"],
  // 几个伙计哪个开单最多
  ["what|customers", "staff most|least|each"],
  // 客户要发票还没开的有几单, 还有哪些账单我们没付
  ["customers", "toInvoice orders"],
  ["orders", "weOwe|absent"],
  // 郭工订的东西一共多少钱: with the discount on the order.
  ["products", "customer bought|made much|yuan !what"],
  // 东方设计院来打东西是打几折
  ["products|came", "discount"],
  ["perOrder|howLong", "absent"],
  ["howLong", "creditDays|hired"],
  // 给的是几折, 算他几折, 他们拿货几折
  ["paid|received|made|charges|bought|restocked", "discount"],
  // 启明小学的单为什么还没付清 is answered by what is open, 为什么少了 by nothing.
  ["why", "owed !most !least"],
  // 上礼拜忙不忙，有多少单
  ["better", "orders|turnover|made|sold|received !compared !sameDays !most"],
  ["invoiced", "toInvoice"],
  ["deliver", "price|phone"],
  // 电话给我发一个
  ["spent", "phone|contact"],
  ["restocked|called|ordered", "phone|contact"],
  ["contact", "phone"],
  // 王芳手上收了多少钱
  ["balance", "colleague|received"],
  ["except", "filed|netProfit"],
  ["except", "profit !category !colleague !goods"],
  // 来买过几次
  ["came", "sold|made|bought|prepaid|category"],
  // 手提袋现货都包了，一共有几个
  ["bought", "goods stock count !period !customer"],
  // 卖一盒名片赚多少, 台历一本卖几个钱
  ["sold", "price !period"],
  ["received", "flows"],
  // 报价成交了吗 wants to know what has become of it.
  ["accepted|rejected", "quotes yet"],
  ["accepted", "!quotes"],
  // 超得最多的那家超了多少
  ["he", "overLimit most"],
  // 最多能挂多少账, 我给有些客户定了额度，哪几家超了
  ["most|credit|me|bought|paid|received|enough", "overLimit"],
];

/** The words as they are meant together. */
export function meantTogether(about: Set<Asked>): Set<Asked> {
  for (const [words, beside, meant] of [...MEANT, ...SAID]) {
    const said = askedWords(words).filter((word) => about.has(word));
    if (said.length === 0 || !isAbout(about, beside)) continue;
    for (const word of said) about.delete(word);
    for (const word of askedWords(meant ?? "")) about.add(word);
  }
  about.delete("yet");
  return about;
}
