import { readNumeral } from "../basics/numerals";
import { pattern, UNITS } from "./figures";
import type { Recogniser, Trait } from "./pieces";

// What tells one kind of an article from another, in the price list as in a sentence.

const said = (source: string, trait: Trait, value: string | ((word: string) => string)): Recogniser =>
  pattern(`(${source})`, ([word = ""]) => ({
    kind: "trait",
    trait,
    value: typeof value === "string" ? value : value(word),
  }));

const figure = (word: string) => /\d+(?:\.\d+)?/.exec(word)?.[0] ?? "";

export const traits: readonly Recogniser[] = [
  said(
    String.raw`(?<![a-z]|(?<![ab])\d)[ab]\d(?!\d|[a-z](?!\d))(?:\s*(?:\+|加长?)\s*\d(?:/\d)?(?![\d张份]))?`,
    "paper",
    (word) => word.toUpperCase().replace(/\s/g, "").replace(/加长?/, "+"),
  ),
  said("黑白|(?<=[张页份]\\s*)黑(?=的)|(?<=a\\d\\s*)黑(?=[\\s\\d,]|$)|(?<=[单双])黑", "colour", "黑白"),
  // 彩打 and 彩印 name the work as well: whoever reads a colour without an article takes it for a print.
  said("彩色|彩打|彩印|全彩|(?<=[单双])彩|(?<![七油水])彩(?=[页的\\s,]|$)", "colour", "彩色"),
  said("双面|双页|双(?=[黑彩])|正反两?面?|两面(?![^,，。\\s]{0,3}旗)(?<!旗[^。]{0,30})", "sides", "双面"),
  said("单面|(?<![菜清账名传订])单(?=[黑彩])|一面(?![^,，。\\s]{0,3}旗)(?<!旗.{0,30})", "sides", "单面"),
  said("户内|室内", "place", "户内"),
  said("户外|室外", "place", "户外"),
  said(String.raw`\d+\s*[g克](?![a-z\d])`, "weight", figure),
  said(String.raw`\d{1,2}(?:\.\d+)?\s*(?:mm|毫米|厘(?!米))(?!\s?[×x*乘])厚?`, "thickness", figure),
  said("特?[大中小](?:号|(?=[大中小]{0,2}(?:[号各的\\s\\d,，。;；、)]|$)))", "grade", (word) => word.replace("号", "")),
  // 一大一小, 一面大一面小
  said(`(?<=[一两二三四五\\d][${UNITS}]?)[大中小](?=[一两二三四五])`, "grade", (word) => word),
  // 二号旗帜 is called 2号 in the price list.
  said("[\\d一二三四五]号(?=旗)|(?<=旗帜?)[\\d一二三四五]号", "grade", (word) => String(readNumeral(word.slice(0, 1)))),
  said("不[带含要](?:画面|内容|画(?!册))|空[架白]|(?:光|只要)架子?", "contents", "不带"),
  said("[带含有](?:画面|内容|画)", "contents", "带"),
  said("[竖横](?:[版板]|(?=[的着放]))", "turn", (word) => word.slice(0, 1)),
  said("加长", "length", "加长"),
];
