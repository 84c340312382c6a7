import { mainCustomer, peopleOf } from "./customers";
import { figures, pattern } from "./figures";
import { type Piece, type Recogniser, readPieces } from "./pieces";
import { plainText } from "./plainText";
import { type Goods, goodsOf } from "./priceList";
import { traits } from "./traits";
import { knownWords } from "./words";

// The one place where a sentence is taken apart. Numerals, mistypes and marks are settled here.

export interface Sentence {
  typed: string;
  pieces: readonly Piece[];
  /** As it was said; empty for nobody. */
  customerName: string;
}

/** What the shop knows by name. */
export interface ShopWords {
  products?: readonly Goods[];
  customerNames?: readonly string[];
  supplierNames?: readonly string[];
}

const DAY =
  "大后天|明[天日早晚]|后天|今[天日晚]|下*[本这]?个?(?:周|星期|礼拜)[一二三四五六日天]|(?:下个?月|\\d{1,2}\\s*月)?\\s*\\d{1,2}\\s*[号日](?!字|电池|机)|\\d{4}-\\d{1,2}-\\d{1,2}";
const HOUR = "[上下]午|中午|晌午|早上|早晨|傍晚|晚上|(?:\\d{1,2}|[一二两三四五六七八九十]{1,3})\\s*[点:](?:半|\\d\\d)?";
/** When it is to be ready. `parseDeliveryText` tells the date. */
const days: Recogniser = pattern(`(?:${DAY}|${HOUR})(?:${HOUR}|[之以]?前|就?[要取交送拿](?:货|到)?|来|\\s)*`, () => ({
  kind: "day",
}));
const PERIOD = "昨[天日晚]|大?前天|[上下本这当]+个?(?:月|周|星期|礼拜)|[今去明本]年|[一\\d]+月份";
const periods: Recogniser = pattern(PERIOD, () => ({ kind: "period" }));
const blanks: Recogniser = pattern("\\s+", () => ({ kind: "blank" }));

export function readSentence(
  typed: string,
  { products = [], customerNames = [], supplierNames = [] }: ShopWords = {},
): Sentence {
  const names = [peopleOf(customerNames, "customer"), peopleOf(supplierNames, "supplier")];
  const pieces = readPieces(plainText(typed), [
    ...[blanks, days, periods, ...traits, ...figures, knownWords],
    ...[...names, goodsOf(products)],
  ]);
  return { typed, pieces, customerName: mainCustomer(pieces) };
}
