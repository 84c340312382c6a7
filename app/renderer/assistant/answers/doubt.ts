import type { Want } from "../../core/reading/learnt/states";
import { traitsOf, wantsOf } from "../../core/reading/learnt/wants";
import { isA } from "../../core/reading/pieces";
import { wordsOf } from "../../core/reading/priceList";
import type { Sentence } from "../../core/reading/readSentence";
import { isCraft } from "../../core/reading/words";
import { clausesOf, isFigure } from "../../extract/drafts/clauses";
import { declinesOrder } from "../../extract/drafts/wishes";
import type { AssistantReply } from "./assistantReply";

// A second opinion. The assistant reads by rules, and a rule that misses a word can take a wedding's boards for a spending. What
// the sentence sounds like decides nothing here: where it is surely something else, the answer says what it went by.

const SURE = 0.9;
/** A question can be asked of several lists, and each is right. */
const SURE_OF_LIST = 0.95;

/** What an answer does, as it is said, and the wants that it fits. */
const DEEDS: Record<string, { said: string; wants: readonly Want[] }> = {
  order: { said: "开单或报价", wants: ["order"] },
  spend: { said: "记一笔支出", wants: ["spent", "stocked", "either"] },
  earn: { said: "记一笔收入", wants: ["earned", "either"] },
  pay: { said: "登记客户付的钱", wants: ["received", "topped", "used"] },
  change: { said: "改资料", wants: ["change"] },
  ask: { said: "问一件事", wants: ["ask", "how"] },
};
/** The steps to a page where money is booked that was told of: nothing else is to be done with it. */
const SHOWN: readonly Want[] = ["spent", "stocked", "either", "earned", "received", "topped", "used", "back", "moved"];

function deedOf({ orderDraft, quoteDraft, expenseDraft, paymentDraft, agent }: AssistantReply): string {
  if (orderDraft ?? quoteDraft) return "order";
  if (expenseDraft) return "spend";
  if (paymentDraft) return "pay";
  const [step, ...others] = agent?.plan?.steps ?? [];
  if (!agent) return "ask";
  if (!step || others.length > 0) return "";
  if (step.tool.endsWith(".update")) return "change";
  return { "expense.create": "spend", "income.create": "earn" }[step.tool] ?? "";
}

/** What the description of a query tells of it. */
function traitsIn(described: string): ReadonlySet<string> {
  const [list = "", ...parts] = described.split(" · ");
  const traits = parts.map((part) => {
    if (/^\d{4}-\d\d-\d\d ~/.test(part)) return "dated";
    if (/未付|未结清/.test(part)) return "open";
    return part.startsWith("按") ? "grouped" : part.startsWith("「") ? "named" : "";
  });
  return new Set([list, ...traits]);
}

/** How many things it names, each with its own figure: 名片2盒，横幅3米. Those are several, however they sound. */
const countNamed = ({ pieces }: Sentence) =>
  clausesOf(pieces).filter((clause) => clause.some(isA("goods", "trait", "unknown")) && clause.some(isFigure)).length;

/** What to say beside an answer that does not fit how the sentence sounds; nothing for most. */
function doubtOf(sentence: Sentence, reply: AssistantReply): string {
  const wants = wantsOf(sentence.pieces);
  const chanceOfAll = (all: readonly Want[]) => all.reduce((sum, want) => sum + (wants.get(want) ?? 0), 0);
  const chanceOf = (deed: string) => chanceOfAll(DEEDS[deed]?.wants ?? []);
  const deed = deedOf(reply);
  if (deed === "ask" && reply.route && !reply.result && chanceOfAll(SHOWN) > SURE) return "";
  // 无纺布袋150个多少钱 and 先不开单 ask for a price, however much they sound like an order.
  const isPrice = /多少/.test(sentence.typed) || declinesOrder(sentence);
  if (deed === "ask" && !reply.result && isPrice && chanceOf("order") > SURE) return "";
  const other = Object.keys(DEEDS).find((each) => each !== deed && chanceOf(each) > SURE);
  if (deed && other && chanceOf(deed) < 1 - SURE) return `这句听起来也像要${DEEDS[other]?.said}，请核对。`;
  const traits = traitsOf(sentence.pieces);
  // 易拉宝2个，运费15, and A4彩打15张，都要过塑: a fee and what is done to a thing are no other one.
  const isThing = ({ name }: { name: string }) =>
    !name.endsWith("费") && !wordsOf({ name, category: "" }).words.some(isCraft);
  const lines = ((reply.orderDraft ?? reply.quoteDraft)?.items ?? []).filter(isThing).length;
  if (lines > 1 && (traits.get("several") ?? 1) < 1 - SURE && countNamed(sentence) < lines)
    return `听起来只有一样东西，这里却有 ${lines} 项，请核对。`;
  const described = reply.result?.describe;
  if (!described?.includes(" · ")) return "";
  const told = traitsIn(described);
  const isOther = [...traits].some(
    ([trait, chance]) => trait !== "several" && (told.has(trait) ? chance < 1 - SURE_OF_LIST : chance > SURE_OF_LIST),
  );
  return isOther ? `查的是「${described}」，请看一下是不是你要问的。` : "";
}

/** The answer to a whole sentence, with a word about what may be misread in it. */
export function withDoubt(sentence: Sentence, reply: AssistantReply): AssistantReply {
  const doubt = reply.isLost || reply.answer.endsWith("？") ? "" : doubtOf(sentence, reply);
  return doubt ? { ...reply, answer: `${reply.answer}\n**${doubt}**` } : reply;
}
