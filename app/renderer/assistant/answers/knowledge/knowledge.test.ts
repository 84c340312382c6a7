/*
 * Checks the offline side of trade questions with fixed samples: the kind of a question, the
 * suppliers sent along with it, the suppliers an answer names, and whether an answer admits to
 * having nothing. The supplier tests share one list.
 */
import { expect, test } from "vitest";
import { supplier } from "../../../core/records/samples/purchasing";
import { isNoMaterialAnswer } from "./askKnowledge";
import { asksForSupplier, citedSuppliers, rankRelevantSuppliers } from "./suppliers";
import { isIndustryQuestion, isKnowledgeQuestion } from "./tradeQuestions";

/**
 * Industry is asked first, since isKnowledgeQuestion is also true for every industry question.
 */
const kindOf = (question: string) =>
  isIndustryQuestion(question) ? "industry" : isKnowledgeQuestion(question) ? "knowledge" : "other";

// The last case has 3 + 4 × 30 = 123 characters, over the limit of 100, so its topic no longer
// counts.
test.each([
  ["价格战怎么应对", "industry"],
  ["图文店报价比同行高怎么办", "industry"],
  ["以后快印店会怎么发展呢", "industry"],
  ["图文店报价多少", "knowledge"],
  ["铜版纸克重怎么选", "knowledge"],
  ["铜版纸成本怎么算", "knowledge"],
  ["铜版纸本月成本多少", "other"],
  ["成本怎么算", "other"],
  ["本月利润多少", "other"],
  ["打印机驱动怎么装", "other"],
  ["A4打印186张，打好以后装订", "knowledge"],
  ["", "other"],
  [`价格战${"怎么应对".repeat(30)}`, "other"],
])("%j is a question of the kind %s", (question, kind) => {
  expect(kindOf(question)).toBe(kind);
});

const SUPPLIERS = [
  supplier({ id: "1", name: "恒丰纸业", category: "纸张耗材", remark: "" }),
  supplier({ id: "2", name: "光明", category: "外协加工", remark: "发光字、吸塑", contact: "老陈", phone: "029-5550" }),
  supplier({ id: "3", name: "大地广告材料", category: "其他", remark: `铝塑板${"。".repeat(300)}` }),
  supplier({ id: "4", name: " ", category: "外协加工" }),
];

test("sends along only the suppliers that may help", () => {
  expect([asksForSupplier("发光字哪家能做"), asksForSupplier("发光字怎么做")]).toEqual([true, false]);
  // 恒丰纸业 is named and leads with 5 points; the supplier with a blank name drops out despite its
  // category.
  const found = rankRelevantSuppliers("广告牌找哪家，恒丰纸业行吗", SUPPLIERS);
  expect(found.map(({ name }) => name)).toEqual(["恒丰纸业", "光明", "大地广告材料"]);
  // The remark of 303 characters is cut to 200.
  expect(found[2]?.remark).toHaveLength(200);
});

test("shows how to reach the suppliers that an answer names; a short name may stand there by chance", () => {
  const answer = "前途光明，纸可以问恒丰纸业。";
  // 光明 has two characters, below the three that a mention needs, and the cited names match no
  // supplier.
  expect(citedSuppliers(answer, ["外面的厂", "constructor"], SUPPLIERS).map(({ name }) => name)).toEqual(["恒丰纸业"]);
  expect(citedSuppliers(answer, ["光明"], SUPPLIERS)[0]).toEqual({ name: "光明", contact: "老陈", phone: "029-5550" });
});

test.each([
  ["抱歉，这个我帮不上", false],
  ["抱歉这个我帮不上，换个问题吧", true],
  ["这个问题超出了我的范围。", true],
  ["资料里没有记录", true],
  ["铜版纸资料里没有现成资料", false],
])("whether %j says that there is no answer", (answer, isNone) => {
  expect(isNoMaterialAnswer(answer)).toBe(isNone);
});
