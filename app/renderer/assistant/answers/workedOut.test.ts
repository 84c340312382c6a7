/*
 * Checks worked-out answers against the sample ledger with the clock held at one moment, so that
 * words such as 这个月 name the same days in each run. Questions go through the real sentence reader
 * and then `workOut`, and the main table pairs each with a pattern or a piece of the answer. Two
 * further tables hold questions that must get no reply here and questions whose figures the asker
 * may not see.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { resolveUserCaps } from "../../core/permissions";
import { readSentence } from "../../core/reading/readSentence";
import { user } from "../../core/records/samples/user";
import type { CapKey } from "../../core/vocabulary";
import { DATA, NOW } from "./query/sampleLedger";
import { shopWords } from "./shopWords";
import { workOut } from "./workedOut";

// `Date` alone is faked, so timers run as usual. At `NOW` twelve days of March have been, which is
// why 2525.50 is divided by 12 to give 210.46 a day.
beforeEach(() => void vi.useFakeTimers({ toFake: ["Date"], now: NOW }));
afterEach(() => void vi.useRealTimers());

/**
 * Without `caps` the asker is an owner. A null from `workOut` comes back as undefined, which the
 * table of questions left to others relies on.
 */
function ask(question: string, caps?: CapKey[]) {
  const signedIn = user(caps ? { caps } : { role: "owner" });
  const held = resolveUserCaps(signedIn);
  const asker = { user: signedIn, can: (cap: CapKey) => held.has(cap), canWrite: true, areProfitsMasked: false };
  return workOut(readSentence(question, shopWords(DATA)), DATA, asker)?.answer;
}

test.each([
  ["这个月比上个月多做多少", /^跟上个月比，这个月少 1554.50 元（38.1%）\n/],
  // 差 is no debt here.
  ["这个月生意比上个月好还是差", "这个月 2525.50 元\n上个月 4080.00 元，这个月少 1554.50 元（38.1%）"],
  // What has been of this month is no match for the whole of another.
  ["上个月和这个月营业额", "上个月同期（2025-02-01 ~ 2025-02-12）3080.00 元，这个月少 554.50 元"],
  ["这个月做到今天，跟上个月同一个时候比，营业额差多少", "上个月同期（2025-02-01 ~ 2025-02-12）3080.00 元"],
  ["1月比去年同期多多少", /^跟去年同期（2024-01-01 ~ 2024-01-31）比，1月多 5000.00 元\n/],
  ["1月的去年同期做了多少", /^去年同期（2024-01-01 ~ 2024-01-31） 0.00 元\n/],
  ["这个月和去年同期各做了多少", "去年同期（2024-03-01 ~ 2024-03-12）0.00 元"],
  ["2月比1月多几单", "2月 3 单\n1月 3 单，一样多"],
  ["奥体中心比华兴多买多少", /^跟华兴比，奥体中心多 3920.00 元/],
  ["2月平均每单多少钱", "平均每单 1360.00 元"],
  ["2月客单价和1月差多少", /^跟1月比，2月少 306.67 元/],
  ["这个月平均每天做多少", "平均每天 210.46 元"],
  // March has only begun.
  ["今年平均每个月做多少", "平均每个月 4540.00 元"],
  ["上个月华兴占多少", "占 2%"],
  ["1月、2月、3月各做了多少", "1月 5000.00 元\n2月 4080.00 元\n3月 2525.50 元"],
  ["1月份和2月份比，哪一个月的营业额高", "2月份 4080.00 元\n1月份 5000.00 元，2月份少 920.00 元（18.4%）"],
  ["2月和1月哪个月做得多", "1月 5000.00 元\n2月 4080.00 元，1月多 920.00 元"],
  ["这个月微信收的比现金多多少", /^跟现金比，微信/],
  ["上个月同比多少", "去年上个月 0.00 元"],
  ["小李2月工资加提成多少", /^一共 \d+\.\d\d 元\n工资 6000\.00 元，提成/],
  ["除了进货2月其他花了多少", "不算进货：6312.40 元"],
  ["2月支出多少，工资不算", "不算员工工资：312.40 元"],
  ["除了进货2月花了多少", "不算进货：6312.40 元"],
  ["这个月毛利率多少", "毛利率 "],
  ["2月亏了还是赚了", /^净利润 -\d+\.\d\d 元，亏了/],
  ["上个月赚钱了吗", /^净利润 -\d+\.\d\d 元，亏了/],
  ["2月利润多少", /^净利润 -\d+\.\d\d 元，亏了（没扣坏账 50.00 元）/],
  ["今年哪几个月是亏的", /^2025-01 净利润 -?[\d.]+ 元.*\n2025-02 净利润 .*\n2025-03 净利润 .*$/],
  ["支出比上个月多吗", /^日常支出[^：]*：\n这个月 /],
])("%s is worked out: %s", (question, told) => {
  // A pattern can pin the start or the whole of an answer, while a plain string may stand anywhere
  // in it.
  if (told instanceof RegExp) expect(ask(question)).toMatch(told);
  else expect(ask(question)).toContain(told);
});

test.each(["本月营业额", "上个月毛利多少", "名片赚了多少", "这个月比上个月的利润率高多少", "晨光比华兴多买多少"])(
  "%s is left to others",
  (question) => {
    expect(ask(question)).toBeUndefined();
  },
);

test.each(["这个月比上个月多做多少", "平均每单多少钱", "上个月华兴占多少"])(
  "%s tells nothing of a turnover that is hidden",
  (question) => {
    expect(ask(question, ["viewCustomers"])).toMatch(/^当前账号没有「营业额与收入」权限/);
  },
);
