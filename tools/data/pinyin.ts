// Writes the table of how characters sound: names are found by the first letters, and homophones are told by all of them.
//   npm install --no-save pinyin-pro@3 && npx tsx tools/data/pinyin.ts
import { writeFileSync } from "node:fs";
import { createRequire } from "node:module";

type Pinyin = (char: string, options: { toneType: "none"; v: true }) => string;
const { pinyin }: { pinyin: Pinyin } = createRequire(import.meta.url)("pinyin-pro");

/** The characters of GB 2312: what simplified Chinese is written with. */
function* everydayChars() {
  const decoder = new TextDecoder("gbk");
  for (let row = 0xb0; row <= 0xf7; row++) {
    for (let cell = 0xa1; cell <= 0xfe; cell++) {
      const char = decoder.decode(Uint8Array.of(row, cell));
      if (/^\p{Script=Han}$/u.test(char)) yield char;
    }
  }
}
/** Younger than that standard, but frequent in the names of people and firms. */
const NAME_CHARS = "喆堃玥珺赟祎旻镕翀昇瑢淏曈鋆嫄犇燚垚囍";

/** Where names and the trade use another reading than the dictionary's first. */
const READINGS: Record<string, string> = {
  ...{ 曾: "zeng", 粘: "zhan", 辗: "zhan", 咳: "ke", 嚣: "xiao", 镐: "gao", 貉: "he", 行: "hang xing" },
};

const NUMERALS = ["零", "一壹", "二贰", "三叁", "四肆", "五伍", "六陆", "七柒", "八捌", "九玖"];
/** Nobody reads these out in a name: they stand for their digit alone. */
const DIGITS_ONLY = "壹叁肆柒捌玖";

const lists = new Map<string, string>();
for (const char of new Set([...everydayChars(), ...NAME_CHARS])) {
  if (DIGITS_ONLY.includes(char)) continue;
  for (const sound of (READINGS[char] ?? pinyin(char, { toneType: "none", v: true })).split(" ")) {
    if (!/^[a-z]+$/.test(sound)) throw new Error(`${char} sounds ${sound}`);
    lists.set(sound, (lists.get(sound) ?? "") + char);
  }
}

const sounds = [...lists].sort(([a], [b]) => (a < b ? -1 : 1));
const entries = [...NUMERALS.entries(), ...sounds].map(([key, chars]) => `  ${key}: "${chars}",\n`);
writeFileSync(
  new URL("../../app/renderer/core/names/pinyin.data.ts", import.meta.url),
  `/** Characters by their pinyin, numerals also by their digit. */
export const PINYIN: Readonly<Record<string, string>> = {\n${entries.join("")}};\n`,
);
