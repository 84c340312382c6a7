import { PAY_METHOD_ACCOUNTS } from "../../../core/cashFlow";
import { todayDate } from "../../../core/dates";
import { roundMoney } from "../../../core/numbers";
import { joinThousands, NUMERAL, readNumeral } from "../../../core/numerals";
import type { Money } from "../../../core/records/common";

// How much a sentence says was spent, and to whom it was paid. Where it can be read in two ways there is no amount:
// a question is better than a wrong figure.

const FIGURE = String.raw`\d+(?:\.\d+)?`;
const LENGTH_UNIT = "(?:毫米|厘米|公分|米|[cm]?m)?";

const SIZES = new RegExp(
  String.raw`${FIGURE}\s*${LENGTH_UNIT}\s*[×x✕✖*乘]\s*${FIGURE}\s*${LENGTH_UNIT}|a[3-5](?![\da-z])`,
  "gi",
);
const withoutSizes = (text: string) => text.replace(SIZES, " ");

/** What follows a figure that counts or measures. 200支付宝 and 200包邮 are amounts. */
const COUNTED = [
  "[张个份本批套盒页箱卷桶瓶只件条袋片根双令斤克寸升米厘毫号季期楼次笔位]|支(?!付)|包(?!邮)|台(?!式)|平(?!安|台)|天(?!猫)|度",
  "月(?![付租底初末])|年(?![付底初末])|块(?=KT|雪弗|铝塑|亚克力|展?板|玻璃)|公[里斤分]|小时",
].join("|");
const PIECE = "[张个份本批套盒箱卷桶瓶只件条袋支包台米平把]";
const YUAN = "(?:元|块钱?)";

/** Figures that are no amount, each as a whole; the order counts. */
const NO_AMOUNTS = [
  // 2026-03-05, 3月5日, 14:30
  String.raw`\d{4}\s?[-/.]\s?\d{1,2}\s?[-/.]\s?\d{1,2}(?!\d)|\d{1,2}月\d{1,2}[日号]|\d{1,2}[:：]\d{2}`,
  // What one piece costs: 每箱120元, 单价5元, 120元一箱, 5元/张
  String.raw`(?:每${PIECE}|单价|(?<![买购了])一${PIECE})\s*${FIGURE}\s*${YUAN}?(?!\s*[\d.])`,
  String.raw`${FIGURE}\s*${YUAN}?\s*(?:[一每]|[/／]\s*)${PIECE}`,
  // What came back or was saved: 充值500元送50元
  String.raw`[送返找减省]了?\s*${FIGURE}\s*${YUAN}?`,
  // Machines and cartridges: HP803, 88A
  String.raw`[a-z]+-?\d[\da-z]*|\d+[a-z]+\d*`,
  String.raw`${NUMERAL}\s*(?:${COUNTED})|[一两二三四五六七八九]把`,
].map((pattern) => new RegExp(pattern, "gi"));

const MONEY = new RegExp(
  String.raw`(?<total>共|合计|总计)?[计是]?\s*(?<spent>花费?|付|交|充值?|用|支出|金额|[¥￥])?[了款]?\s*${NUMERAL}\s*(?<yuan>${YUAN}(?<tenths>[\d二三四五六七八九](?=[毛角\s，。]|$))?)?`,
  "g",
);
const CLAUSE_END = /^\s*(?:[，。,；;！!、和跟+]|$)/;
const MOST = 10_000_000;

/** How surely the figure is the amount; 0 when it is none. */
function sureness(numeral: string, { total, spent, yuan }: Record<string, string | undefined>, rest: string): number {
  const isMarked = Boolean(total ?? spent ?? yuan);
  if (/^\D/.test(numeral)) {
    // 万能胶 and 百货 are names, and 付一半 is no yuan.
    if (/^[百千万佰仟]/.test(numeral) || !(yuan || /[百千万佰仟]/.test(numeral) || (isMarked && /十/.test(numeral))))
      return 0;
  } else if (!yuan) {
    // "2026" in 交2026房租 is a year.
    if (/^\d{4}$/.test(numeral) && Math.abs(Number(numeral) - Number(todayDate().slice(0, 4))) <= 1) return 0;
    if (!isMarked && !/^\d{3}|[百千万]/.test(numeral) && !CLAUSE_END.test(rest)) return 0;
  }
  return total ? 3 : isMarked ? 2 : 1;
}

/** The sentence with a mark in place of every figure that is no amount. */
const markOtherFigures = (text: string, mark: string) =>
  NO_AMOUNTS.reduce((rest, pattern) => rest.replace(pattern, mark), withoutSizes(joinThousands(text)));

function findAmounts(text: string) {
  const read = markOtherFigures(text, "#");
  return [...read.matchAll(MONEY)].flatMap(({ 0: whole, index, groups = {}, ...match }) => {
    const numeral = match[3] ?? "";
    const tenths = groups.tenths ? (readNumeral(groups.tenths) ?? 0) : 0;
    const value = roundMoney((readNumeral(numeral) ?? 0) + tenths / 10);
    const sure = sureness(numeral, groups, read.slice(index + whole.length));
    return sure > 0 && value > 0 && value <= MOST ? [{ value, sure }] : [];
  });
}

export const namesAmount = (text: string) => findAmounts(text).length > 0;

/** The one amount that the sentence names; null when it names none, or several without their sum. */
export function parseExpenseAmount(text: string): Money | null {
  const found = findAmounts(text);
  const surest = Math.max(...found.map(({ sure }) => sure));
  const amounts = new Set(found.filter(({ sure }) => sure === surest).map(({ value }) => value));
  const [amount = null] = amounts;
  return amounts.size === 1 ? amount : null;
}

/** Where the name of a payee or of goods ends. */
const AFTER_NAME = [
  "花[了费]|花(?=\\s*\\d)|付[了款给]|付(?=\\s*\\d)|交[了给]|交(?=\\s*\\d)|充[了值]|给|用[了的]?|一?共|买|采购|发(?=工资|奖金)",
  "记账|记一笔|挂账|赊|先?欠|微信|支付|现金|转账|刷卡|[今昨前明]天|[这本上]个?月|[一二两三四五六七八九][十百千万块元]",
  "[送寄做换]|打车|加油",
].join("|");
const LETTER = String.raw`[\u4e00-\u9fa5a-z·]`;
const NAME = `(?![了过的])((?:(?!${AFTER_NAME})${LETTER}){2,20})`;
const MEASURE_WORD = "[台个张把部条件套包箱瓶点些]?";

const PAYEES = [
  // 给店里买 and 给晨光送货 tell for whom, not whom the money went to.
  String.raw`给\s*${NAME}(?=${AFTER_NAME}|(?!${LETTER}))(?!\s*(?:买|采购|充|用|[送寄做换]|打车|加油))`,
  String.raw`(?:买|采购|支付(?!宝)|(?<!支)付(?!的)|充值)[了过]?${MEASURE_WORD}\s*的?\s*${NAME}`,
].map((pattern) => new RegExp(pattern, "i"));

/** What was paid for, behind the one it was paid to: 王师傅维修费. */
const FEES =
  "水电|电话|手机|宽带|快递|维修|修理|安装|加工|设计|制作|广告|人工|物业|停车|管理|服务|搬运|[水电话网运邮餐]";
const PAID_FOR = new RegExp(
  `的?(?:房租|租金|工资|工钱|薪水|奖金|提成|定金|押金|货款|尾款|税款?|社保|公积金|(?:${FEES})费|[元块])$`,
);
const NOBODY = /^(?:客户|客人|顾客|公司|店里|自己|大家|我们?)$/;

/** Whom or what the sentence names behind a word of paying or buying; empty for nobody. */
export function findPayee(text: string): string {
  const read = markOtherFigures(text, " ");
  for (const pattern of PAYEES) {
    const name = pattern.exec(read)?.[1]?.replace(PAID_FOR, "") ?? "";
    if (name.length >= 2 && !NOBODY.test(name)) return name;
  }
  return "";
}

const PAY_WORDS: Readonly<Record<string, string>> = { 转账: "银行转账", 刷卡: "POS刷卡" };
/** 微信付的, 付了500元支付宝: but 微信推广费 was paid for, not with. */
const PAID_WITH = /(微信|支付宝|现金|转账|刷卡)(?=\s*(?:[付支转给交出扫]|[，,。；;、]|$))/;

/** The name of the account that the money left, or came to, by the way of paying that the sentence names. */
export function findPaidAccount(text: string): string | undefined {
  const [, word = ""] = PAID_WITH.exec(text.trim()) ?? [];
  return PAY_METHOD_ACCOUNTS[PAY_WORDS[word] ?? word];
}
