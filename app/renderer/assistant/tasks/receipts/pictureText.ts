/** What text recognition makes of pictures with money on them, and what they say. */
const CORRECTIONS: readonly [RegExp, string][] = [
  // A blank inside a word; several part two columns, and stay.
  [/(?<=\p{Script=Han})[^\S\n](?=\p{Script=Han})/gu, ""],
  // 5, 600.00 and 5;600.00 and 5.600.00
  [/(?<=\d)(?:[,，;；.][^\S\n]?)(?=\d{3}\.\d{2}(?!\d))/g, ","],
  // ¥
  [/(?<![A-Za-z\d])[YV半羊](?=\s?\d[\d,]*\.\d{2}(?!\d))/g, "¥"],
  // A name that a message breaks at the end of the line.
  [/有\s?限\s?公\s?司/g, "有限公司"],
];

export const tidyPictureText = (text: string) =>
  CORRECTIONS.reduce((tidied, [misread, meant]) => tidied.replace(misread, meant), text);
