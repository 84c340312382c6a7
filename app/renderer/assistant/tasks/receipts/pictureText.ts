/**
 * Text recognition sets blanks inside Chinese words and figures and takes the ¥ for a Y or 半; messages break a name at the end
 * of the line. Several blanks part two columns, and stay.
 */
export const tidyPictureText = (text: string) =>
  text
    .replace(/(?<=\p{Script=Han})[^\S\n](?=\p{Script=Han})/gu, "")
    .replace(/(?<=\d[,，])[^\S\n](?=\d{3}(?!\d))/g, "")
    .replace(/有\s?限\s?公\s?司/g, "有限公司")
    .replace(/(?<![A-Za-z\d])[YV半羊](?=\s?\d[\d,]*\.\d{2}(?!\d))/g, "¥");
