/*
 * Holds readSentence to how people correct themselves aloud: a table of sentences with the text
 * that must be left in `typed`, then one of sentences with much the same words that must stay as
 * they were said.
 */
import { expect, test } from "vitest";
import { buildCatalogProducts } from "../catalog";
import { readSentence } from "./readSentence";

/**
 * Two names that differ in one character, 启明小学 and 启明中学, so that a mix-up shows.
 */
const SHOP = {
  products: buildCatalogProducts(),
  customerNames: ["启明小学", "启明中学", "金鼎物业"],
  contacts: [{ name: "吴主任", kind: "customer" as const, of: "启明中学" }],
};

test.each([
  // figures, in the manner of the old one
  ["打200张，等会儿，他说要250张", "打250张"],
  ["给了老周二百六哦不是二百八，微信付的", "给了老周二百八,微信付的"],
  ["桌牌10个，一个15块，不对，18", "桌牌10个,单价18块"],
  ["条幅七十公分宽，十米，不对不对，是十二米，开单", "条幅七十公分宽,十二米,开单"],
  ["名片三盒，不，四盒，哎呀说错了，五盒", "名片五盒"],
  ["启明中学要名片2盒，哎不对，吴主任说的是3盒", "启明中学要名片3盒"],
  ["名片3000张，后来嫌多，说减一半就够了", "名片1500张,后来嫌多,说"],
  // names, days and traits
  ["查一下启明小学，啊不是，启明中学，欠多少", "查一下启明中学,欠多少"],
  ["上周卖了多少，说错了，上个月", "上个月卖了多少"],
  ["A4黑白打100张，不对，要彩色的", "A4彩色打100张"],
  // things, with what was said of them
  ["名片3盒，说错了，海报5张，明天要", "海报5张,明天要"],
  ["10张名片，不对，是海报", "10张海报"],
  ["手提袋100个，一个四块，名片十盒，哎名片别整了，他嫌贵", "手提袋100个,一个四块,他嫌贵"],
  ["手提袋五十个嗯算了手提袋不要了换成信封", "信封五十个"],
])("%s means %s", (said, meant) => {
  expect(readSentence(said, SHOP).typed).toBe(meant);
});

test.each([
  ["名片20张，不是30张"],
  ["名片5盒，等一下，再加两张海报"],
  ["名片5盒，算了"],
  ["昨天那笔56不对，应该是65"],
  ["名片库存50不对，应该是60"],
  ["今天的账不对，是多了还是少了"],
  ["单子开错了怎么作废"],
])("%s takes nothing back", (said) => {
  // Compared with the input itself, so even the full-width comma has to survive here, while the
  // corrected sentences above expect plain ones.
  expect(readSentence(said, SHOP).typed).toBe(said);
});
