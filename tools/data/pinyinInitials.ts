// Writes the table from which names get the first letters of their pinyin.
//   npm install --no-save pinyin-pro@3 && npx tsx tools/data/pinyinInitials.ts
import { writeFileSync } from "node:fs";
import { createRequire } from "node:module";

type Pinyin = (char: string, options: { toneType: "none" }) => string;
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
const READINGS: Record<string, string> = { 曾: "z", 粘: "z", 辗: "z", 咳: "k", 嚣: "x", 镐: "g", 貉: "h", 行: "hx" };

const NUMERALS = ["零", "一壹", "二贰", "三叁", "四肆", "五伍", "六陆", "七柒", "八捌", "九玖"];
/** Nobody reads these out in a name: they stand for their digit alone. */
const DIGITS_ONLY = "壹叁肆柒捌玖";

const lists = new Map([..."abcdefghjklmnopqrstwxyz"].map((letter) => [letter, ""]));
for (const char of new Set([...everydayChars(), ...NAME_CHARS])) {
  if (DIGITS_ONLY.includes(char)) continue;
  for (const letter of READINGS[char] ?? pinyin(char, { toneType: "none" }).charAt(0)) {
    const list = lists.get(letter);
    if (list === undefined) throw new Error(`${char} begins with ${letter}`);
    lists.set(letter, list + char);
  }
}

const entries = [...NUMERALS.entries(), ...lists].map(([key, chars]) => `  ${key}: "${chars}",\n`);
writeFileSync(
  new URL("../../app/renderer/core/names/pinyinInitials.data.ts", import.meta.url),
  `/** Characters by the first letter of their pinyin, numerals also by their digit. */
export const PINYIN_INITIAL_CHARS: Readonly<Record<string, string>> = {\n${entries.join("")}};\n`,
);
