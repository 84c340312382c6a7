import { joinThousands, NUMERAL, readNumeral } from "../../../core/basics/numerals";
import { toHalfWidth } from "../../../core/basics/texts";

// What a question says of a print job: "彩色双面打印 10 份多少钱".

export interface SaidCopies {
  /** 1 unless the text names a number that can be counted. */
  copies: number;
  explicit: boolean;
  /** What the text says instead of such a number, such as "12000份". */
  unclear?: string;
}

export interface PrintJob {
  copies: number;
  copiesSpecified: boolean;
  unclearCopies?: string;
  sided: "single" | "double";
  wantsPrice: boolean;
}

const MOST_COPIES = 9999;
const COPIES = new RegExp(String.raw`${NUMERAL}\s*[份套本]`, "i");

/** The first count of copies, sets or books in the text. */
export function copiesFromText(text: string): SaidCopies {
  const [said = "", numeral = ""] = COPIES.exec(joinThousands(toHalfWidth(text))) ?? [];
  const copies = readNumeral(numeral);
  if (!said || copies === 0) return { copies: 1, explicit: false };
  if (copies === undefined || copies > MOST_COPIES || !Number.isInteger(copies)) {
    return { copies: 1, explicit: false, unclear: said };
  }
  return { copies, explicit: true };
}

const BOTH_SIDES = /双面|两面|正反/;
const ONE_SIDE = /单面|一面/;
const PRICE_QUESTION = /多少钱|价格|费用|报价|算钱|总价|收费|几块|多少元|金额/;

export function sidesInText(text: string): "double" | "single" | undefined {
  if (BOTH_SIDES.test(text)) return "double";
  return ONE_SIDE.test(text) ? "single" : undefined;
}

/** Said of a draft that has no price for its sheets yet. */
export const COUNTS_PAGES = "草稿里的张数按页数计，双面打印请减半。";

export function parsePrintJob(question: string): PrintJob {
  const text = question.replace(/\s/g, "");
  const { copies, explicit, unclear } = copiesFromText(question);
  return {
    copies,
    copiesSpecified: explicit,
    ...(unclear && { unclearCopies: unclear }),
    sided: sidesInText(text) === "double" ? "double" : "single",
    wantsPrice: PRICE_QUESTION.test(text),
  };
}

/** Asks for a number that was said, but cannot be counted; empty when there is nothing to ask. */
export const unclearCopiesNote = ({ unclearCopies }: Pick<PrintJob, "unclearCopies">) =>
  unclearCopies ? `「${unclearCopies}」没法直接算，先按 1 份估算；请说明具体份数（最多 ${MOST_COPIES} 份）。` : "";
