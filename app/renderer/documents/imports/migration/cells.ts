import { formatDate, isSoundDay } from "../../../core/basics/dates";
import { sumMoney } from "../../../core/basics/numbers";
import { joinThousands, readNumeral, WRITTEN_NUMBER } from "../../../core/basics/numerals";
import { BY_BALANCE, NOT_PAID } from "../../../core/payments";
import type { DateText, Money } from "../../../core/records/common";
import { PAY_METHODS } from "../../../core/vocabulary";
import { isBlankNumber, readSheetNumber, withoutUnit } from "../../importCells";

// How the words of other programs are understood.

/** Day 1 January 2000 and the last number of five digits: 20260105 is a date of another form, and 2025 a year. */
const [FIRST_SERIAL, LAST_SERIAL] = [36_526, 99_999];

const DAYS = [
  /(\d{4})[-/.年](\d{1,2})[-/.月](\d{1,2})/,
  /^(20\d\d)(\d\d)(\d\d)$/,
  // "26.1.5" and "26年1月5日", but not "1/5/26", whose year comes last.
  /^(2\d)[-/.年](\d{1,2})[-/.月](\d{1,2})[日号]?$/,
];

/** The day that a cell names: as a serial day of the sheet, or with the year first; nothing for any other. */
export function readImportDate(value: unknown): DateText | undefined {
  const text = String(value ?? "").trim();
  // A csv and a page with a table hold texts alone.
  const serial = typeof value === "number" || /^\d{5}(?:\.\d+)?$/.test(text) ? Number(text) : 0;
  if (serial >= FIRST_SERIAL && serial < LAST_SERIAL + 1) {
    return formatDate(new Date(1899, 11, 30 + Math.floor(serial)));
  }
  const parts = DAYS.map((form) => form.exec(text)).find(Boolean);
  if (!parts) return undefined;
  const [, year = "", month = "", day = ""] = parts;
  const date = `${year.padStart(4, "20")}-${month.padStart(2, "0")}-${day.padStart(2, "0")}`;
  return isSoundDay(date) ? date : undefined;
}

/** "12月9日" and "12-9" name no year: what a shop writes down in that way is no older than one, and not still to come. */
export function readYearlessDate(text: string, today: DateText): DateText | undefined {
  const [, month = "", day = ""] = text.match(/^(\d{1,2})[-/.月](\d{1,2})[日号]?$/) ?? [];
  const year = Number(today.slice(0, 4));
  return [year, year - 1]
    .map((each) => `${each}-${month.padStart(2, "0")}-${day.padStart(2, "0")}`)
    .find((date) => isSoundDay(date) && date <= today);
}

/** A day that was typed as a number has lost a 0 at its end: 12.1 stands for the first of December, or for the tenth. */
export function readDayNumber(value: unknown): { month: number; days: readonly number[] } | undefined {
  const [, month = "", day = ""] = (typeof value === "number" && /^(\d{1,2})\.(\d{1,2})$/.exec(String(value))) || [];
  const isDay = (each: number) => isSoundDay(`2024-${month.padStart(2, "0")}-${String(each).padStart(2, "0")}`);
  const days = [Number(day), ...(day.length === 1 ? [Number(day) * 10] : [])].filter(isDay);
  return days.length > 0 ? { month: Number(month), days } : undefined;
}

/** "2026年4月" and "4月" name no day: the first one stands for the month. */
export function readImportMonth(text: string, today: DateText): DateText | undefined {
  const [, year, month = "", own = ""] =
    /^(?:(20\d\d)[-/.年](\d{1,2})(?:月份?)?|(\d{1,2})月份?)$/.exec(text.replace(/\s/g, "")) ?? [];
  if (!year) return own ? readYearlessDate(`${own}-1`, today) : undefined;
  const date = `${year}-${month.padStart(2, "0")}-01`;
  return isSoundDay(date) ? date : undefined;
}

/** What says that the rest was forgiven, without its sum. */
export const WIPE_WORDS = "(?:[尾余欠]?款|零头)?已?[免抹](?:[了掉除去单收零]+)?|不用付了?|不收了?";

/** Whether a text says nothing but that the goods were a gift. */
export const isGift = (text: string) => /^(?:免费(?:[赠送]+的?)?|赠送的?|赠品|不[要收][钱费])$/.test(text);

const HOW_PAID = "现金|微信|支付宝|银行|对公|转账|汇款|刷卡|扫码|pos";

/** What says that an order is paid, and what may stand beside it without making less of it: 微信已付, 3月5日付清. */
const SETTLED =
  /已经?(?:支付|[回打]款|到账|转账|[结清收付给还])|[结付收给还][清讫齐完了过]|[付收]款(?:了|完[成毕])|收到|清[了讫]|全[款额付]|现[结付]|不欠|(?<!un)paid/gi;
const BESIDE_SETTLED = new RegExp(
  String.raw`(?:\d{4}[-/.年])?\d{1,2}月\d{1,2}[日号]?|\d{4}[-/.]\d{1,2}[-/.]\d{1,2}|${HOW_PAID}|当[场天日面]|客户(?=已|付)|全部|月结|fully|货款|款项|[都已付收款钱账帐算清讫齐完到了过\s,.。、;:!()✓√✔]`,
  "gi",
);

/** 12.25结清 names the day: a sum stands behind such a word. */
const DAY_BEFORE = /^\d{1,2}[./-]\d{1,2}(?=[^\d元块]*$)/;

/** 扣卡 and 从预存里扣了: the customer's balance paid for all of it. */
const FROM_BALANCE =
  /^已?[从在]?(?:(?:会员|储值|充值)?卡|预存|储值|余额)[里内上中]?[扣划](?:款|除|掉|了|的)*$|^已?[扣划][了掉]?(?:的|会员|储值|充值)*(?:卡|预存|储值|余额)(?:里?的|了)?$/;

/** Whether the status says that nothing is owed any more. Whatever else stands beside these words may name a part. */
export function isSettledStatus(written: string): boolean {
  const text = written.normalize("NFKC").trim().replace(DAY_BEFORE, "");
  if (/^(?:[√✓✔是清结收付]|y|yes|true)$/i.test(text) || saysHowPaid(text) || FROM_BALANCE.test(text)) return true;
  const rest = text.replace(SETTLED, "");
  return rest !== text && rest.replace(BESIDE_SETTLED, "") === "";
}

/** 尾款已付 and 付了尾款: what a deposit left open was paid. Without one, nobody knows how much that was. */
export const isRestPaid = (text: string) =>
  /^(?:已|全)?[付收结交][了清讫]?[尾余]款了?$|^[尾余]款(?:已|也|都|全)*[付收结交清][了清讫]?了?$/.test(text);

/** "尾款300已付" and "尾款12.20已付" say the same as 尾款已付, where the figure is the `rest` or a day. */
export function saysRestPaid(text: string, rest: number, today: DateText): boolean {
  const [figure = ""] = /\d[\d,.]*(?:月\d+)?[日号元]?/.exec(text) ?? [];
  if (!isRestPaid(text.replace(figure, ""))) return false;
  return !figure || readSheetNumber(withoutUnit(figure)) === rest || readYearlessDate(figure, today) !== undefined;
}

/** Whether the status says that all is owed, and so leaves nothing to ask: 欠尾款 and 月结已付600 do. */
export const isUnpaidStatus = (text: string) =>
  /^(?:[×✗否未没]|n|no|false|[欠赊]+(?:货?[款账帐费钱着])?|(?:[还尚]?[未没]有?|待)(?:[收付结给清还]|支付)[^完齐全]{0,2}|unpaid)$/i.test(
    text,
  ) ||
  (/挂账|月结|记账|签单/.test(text) && !/已[付收结清给]|[付收给][了过]/.test(text));

/** 微信付了100, 付了100 微信, 支付宝 30 and 已付70，抹零. */
const PART_PAID = new RegExp(
  String.raw`^(?:(?:${HOW_PAID})*[已先只预首]?(?:[付收给交][了过到]?|[定订]金|首款)+(?:${HOW_PAID})*|(?:${HOW_PAID})+)款?[¥:\s]*(${WRITTEN_NUMBER})\s*(?:元|圆|块钱?)?整?了?(?:[\s,;。]*(?:${HOW_PAID}|${WIPE_WORDS}))*$`,
  "i",
);

/** How the status says that it was paid; else nothing. */
export const payMethodInStatus = (status: string) =>
  FROM_BALANCE.test(status)
    ? status
    : isSettledStatus(status) || paidInStatus(status) > 0
      ? (new RegExp(HOW_PAID, "i").exec(status)?.[0] ?? "")
      : "";

/**
 * 付了600 and 微信已付六百: what was paid, where the status says it. 微信12.28 may also name the day: it does not say how much
 * was paid where that sum would leave most of what was `due`.
 */
export function paidInStatus(text: string, due = 0): number {
  const [, written = ""] = PART_PAID.exec(joinThousands(text.normalize("NFKC").trim())) ?? [];
  // 付了一 may go on as 一期.
  const sum = /[\d十百千万拾佰仟]/.test(written) ? (readNumeral(written) ?? 0) : 0;
  return sum * 2 < due && readDayNumber(sum) && !/[元圆块]/.test(text) ? 0 : sum;
}

/** 又付300 comes on top of what was paid before. */
export const paidOnTop = (text: string, due = 0): number =>
  /^(?:又|再|另|后来?)/.test(text) ? paidInStatus(text.replace(/^(?:又|再|另|后来?)/, ""), due) : 0;

const WIPED = new RegExp(
  String.raw`^(?:抹[零掉去]?|优惠|减?免[掉去]?|少[收付]|让[利价]?)了?[¥:\s]*(${WRITTEN_NUMBER})\s*(?:元|圆|块钱?)?$`,
);

/** 抹零50: what was forgiven, where a text says it. */
export function wipedInText(text: string): number {
  const [, sum = ""] = WIPED.exec(joinThousands(text.normalize("NFKC").trim())) ?? [];
  return /[\d十百千万拾佰仟]/.test(sum) ? (readNumeral(sum) ?? 0) : 0;
}

/** Whether a remark says by itself what was paid for its order: ticks, ways to pay and 客户已收到 do not. */
export const isPaymentRemark = (text: string) =>
  (isSettledStatus(text) && !saysHowPaid(text) && text.length > 1 && /[付结清还款钱]|收(?!到)/.test(text)) ||
  FROM_BALANCE.test(text) ||
  isRestPaid(text.replace(/[\d.]+元?/, "")) ||
  [paidInStatus, paidOnTop, wipedInText].some((read) => read(text) > 0) ||
  owedInText(text) !== undefined;

const REST_OWED = new RegExp(
  String.raw`(?:^|[^未没不\p{Script=Han}]|元)[还尚仍]?[欠差剩]款?[¥:\s]*(${WRITTEN_NUMBER})\s*(?:元|圆|块钱?)?整?$`,
  "u",
);

/** 欠200 and 已付800，还欠200: what is still owed, where a text says it. */
export function owedInText(text: string): number | undefined {
  const [, sum = ""] = REST_OWED.exec(joinThousands(text.normalize("NFKC").trim())) ?? [];
  return /[\d十百千万拾佰仟]/.test(sum) ? readNumeral(sum) : undefined;
}

/** Whether the text is a figure, or says how much was paid or is owed. */
export const tellsSum = (text: string) =>
  (!isBlankNumber(text) && readSheetNumber(withoutUnit(text)) !== undefined) ||
  paidInStatus(text) > 0 ||
  owedInText(text) !== undefined;

/** 付了一半 and 微信12.28 beside a deposit may mean more than that; 已付定金, 未付 and 欠尾款 do not. */
export const isDoubtfulBesideDeposit = (status: string, due: number) =>
  (/[付收结清]/.test(status) || paidInStatus(status) > 0) &&
  !/[未没欠待部分定订首预尾余]/.test(status) &&
  paidInStatus(status, due) === 0;

/** Whether a text says nothing but that the order was given up: 取消, 退单 and 客户取消了, but not 取消覆膜. */
export const isCancelled = (text: string) =>
  /^(?:客户|顾客|[订本此]?单|单据)?已?经?(?:作废|取消|撤销|退单)了?$/.test(text);

/** Whether an order no longer counts. */
export const isVoidStatus = (text: string) =>
  isCancelled(text) ||
  (/作废|已取消|已撤销|已删除|[交订][易单]关闭|红冲|冲红|已退(?:[款货单]|$)/.test(text) && !/未|[尾余]款/.test(text));

/** Whether a text says of an order that its goods came back: 退货, 客户退了 and 退货，款已退, but not 退货2张. */
export const isBroughtBack = (text: string) =>
  /^(?:客户|顾客|已经?|全部?|都)*退(?:货|回|掉|款|了)*(?:[\s,，。;；]*(?:货?款|钱|现金|微信|支付宝|也|都|已经?|全部?)*[退还返](?:货?款|钱|现金|微信|支付宝|回|还|清|了)*)?。?$/.test(
    text,
  );

/** 不做了, 作废重开 and 上午取消了，改天再说: perhaps it never came to anything. */
export const mayBeVoid = (text: string) =>
  /(?<![未没有不])(?:作废|退单|取消(?:[了单,，。;；\s]|订单|$))|^(?:客户|顾客|后来|最后|又)*(?:说|讲)?不(?:[做要印]了?|想?做了)(?:[,，。;；\s]|$)/.test(
    text,
  );

const PAY_METHOD_WORDS: readonly [word: RegExp, method: (typeof PAY_METHODS)[number] | typeof BY_BALANCE][] = [
  [/现金/, "现金"],
  [/微信|wechat/i, "微信"],
  [/支付宝|alipay/i, "支付宝"],
  [/银行|转账|汇款|对公|公[账户]|网银|[建工农中交招邮]行/, "银行转账"],
  [/pos|刷卡/i, "POS刷卡"],
  [/挂账|记账|签单|[月季年][底末]?结|赊/, "月结挂账"],
  [/预存|储值|会员卡|充值卡|^[扣划].*卡|^[从在]?卡[里内上]?扣/, BY_BALANCE],
  // 余额已付 is the rest of the price.
  [/^(?:[账帐]户|会员|卡[里内上]?|[用从扣])*余额(?:支付|付款?|结算|消费|里?[抵扣][扣除款]?)?$/, BY_BALANCE],
];

/** One of the program's own ways to pay where the text means one; else the text as written. */
export function parseImportPayMethod(text: string): string {
  if (text === "" || text === NOT_PAID) return "无";
  if ((PAY_METHODS as readonly string[]).includes(text)) return text;
  return PAY_METHOD_WORDS.find(([word]) => word.test(text))?.[1] ?? (isUnpaidStatus(text) ? "无" : text);
}

const PAID_OTHERWISE = new RegExp(String.raw`(?:${HOW_PAID})[付收支了款\s:：]*\d|\d元?(?:${HOW_PAID})`, "i");

/** 预存60+微信40: what the card paid of a sum that such parts come to; else 0. 充值60，名片40 was paid in. */
export function prepaidInText(text: string, paid: Money): Money {
  const [, prepaid = ""] =
    /(?:(?:预存|储值|会员|充值)卡?|余额支?(?=[付扣抵]))[里扣抵付用了掉款\s:：]*(\d+(?:\.\d+)?)/.exec(text) ?? [];
  const sums = (text.match(/\d+(?:\.\d+)?/g) ?? []).map(Number);
  return prepaid && PAID_OTHERWISE.test(text) && sumMoney(sums, (sum) => sum) === paid ? Number(prepaid) : 0;
}

/** "微信" beside an order says as much as "已付"; "微信50" and "微信沟通中" do not. */
export const saysHowPaid = (text: string) => ONLY_HOW_PAID.test(text);
const ONLY_HOW_PAID = new RegExp(`^(?:${HOW_PAID})+(?:支付|付款|收款|到账|[付收卡])?$`, "i");

/** The form in which names and codes are compared. */
export const keyOf = (text: string | null | undefined) => (text ?? "").trim().toLowerCase();

/** The keys of all texts that say anything. */
export const keysOf = (texts: readonly (string | null | undefined)[]) =>
  new Set(texts.map(keyOf).filter((key) => key !== ""));

/** Gives codes that nobody has. */
export function createUniqueCodes(codes: readonly (string | null | undefined)[]) {
  const taken = keysOf(codes);
  const last = new Map<string, number>();
  return {
    /** The code, or the first of "code-2", "code-3" … that is free. An empty one stays empty. */
    unique: (code: string): string => {
      if (code === "") return "";
      const key = keyOf(code);
      let [free, number] = [code, last.get(key) ?? 1];
      while (taken.has(keyOf(free))) free = `${code}-${++number}`;
      last.set(key, number);
      taken.add(keyOf(free));
      return free;
    },
    /** One for a record without any: KH2501050012 for the twelfth of that day, behind those of earlier imports. */
    next: (kind: string, date: DateText, count: number): string => {
      const prefix = `${kind}${codeDate(date)}`;
      let number = Math.max(count, last.get(prefix) ?? 0);
      while (taken.has(keyOf(prefix + sequence(number)))) number++;
      last.set(prefix, number + 1);
      taken.add(keyOf(prefix + sequence(number)));
      return prefix + sequence(number);
    },
  };
}

/** A date as the codes carry it: 250301. */
const codeDate = (date: DateText) => date.slice(0, 10).replaceAll("-", "").slice(2);

const sequence = (count: number) => String(count + 1).padStart(4, "0");
