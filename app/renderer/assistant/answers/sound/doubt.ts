import { isA } from "../../../core/reading/pieces";
import type { Sentence } from "../../../core/reading/readSentence";
import { clausesOf, isFigure } from "../../../extract/drafts/clauses";
import type { AssistantReply } from "../assistantReply";
import { gramsOf } from "./grams";

// A second opinion. The assistant reads by rules, and a rule that misses a word can take a wedding's boards for a spending. Here
// the same sentence is only listened to, as somebody would who has heard thousands of others: what it sounds like was learnt from
// them (tools/data/sounds.ts). It decides nothing. Where it is sure of something else, the answer says what it went by.

type Learnt = typeof import("./sounds.data.json");
/** By trait how sure it is, from 0 to 1. */
type Sound = ReadonlyMap<string, number>;

const SURE = 0.9;
/** A question can be asked of several lists, and each is right. */
const SURE_OF_LIST = 0.95;

const DEEDS: Record<string, string> = {
  order: "开单或报价",
  spend: "记一笔支出",
  earn: "记一笔收入",
  pay: "登记客户付的钱",
  change: "改资料",
  ask: "问一件事",
};

interface Listener {
  step: number;
  traits: { name: string; bias: number; steps: ReadonlyMap<string, number> }[];
}
let listener: Promise<Listener> | undefined;

const readSteps = (lines: string) =>
  new Map(
    lines.split("\n").flatMap((line) => {
      const [steps, ...grams] = line.split("|");
      return grams.map((gram) => [gram, Number(steps)] as const);
    }),
  );

async function loadListener(): Promise<Listener> {
  const { step, traits }: Learnt = await import("./sounds.data.json");
  const learnt = Object.entries(traits).map(([name, { bias, grams }]) => ({ name, bias, steps: readSteps(grams) }));
  return { step, traits: learnt };
}

async function listen({ typed, pieces }: Sentence): Promise<Sound> {
  // A damaged file costs the second opinion, and no answer.
  listener ??= loadListener().catch(() => ({ step: 0, traits: [] }));
  const { step, traits } = await listener;
  const names = pieces.filter(isA("customer")).map(({ text }) => text);
  const grams = gramsOf(names.reduce((text, name) => text.replace(name, "N"), typed));
  return new Map(
    traits.map(({ name, bias, steps }) => {
      const sum = grams.reduce((sum, gram) => sum + (steps.get(gram) ?? 0), bias);
      return [name, 1 / (1 + Math.exp(-sum * step))];
    }),
  );
}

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
function traitsOf(described: string): ReadonlySet<string> {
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
  clausesOf(pieces).filter((clause) => clause.some(isA("goods", "trait")) && clause.some(isFigure)).length;

/** What to say beside an answer that does not fit how the sentence sounds; nothing for most. */
function doubtOf(sentence: Sentence, sound: Sound, reply: AssistantReply): string {
  const isSure = (trait: string, limit = SURE) => (sound.get(trait) ?? 0) > limit;
  const isOut = (trait: string, limit = SURE) => (sound.get(trait) ?? 1) < 1 - limit;
  const deed = deedOf(reply);
  const other = Object.keys(DEEDS).find((each) => each !== deed && isSure(each));
  if (deed && other && isOut(deed)) return `这句听起来也像要${DEEDS[other]}，请核对。`;
  const lines = (reply.orderDraft ?? reply.quoteDraft)?.items.length ?? 0;
  if (lines > 1 && isOut("several") && countNamed(sentence) < lines)
    return `听起来只有一样东西，这里却有 ${lines} 项，请核对。`;
  const described = reply.result?.describe;
  if (!described?.includes(" · ")) return "";
  const traits = traitsOf(described);
  const isOther = [...sound.keys()].some(
    (trait) =>
      !(trait in DEEDS) &&
      trait !== "several" &&
      (traits.has(trait) ? isOut(trait, SURE_OF_LIST) : isSure(trait, SURE_OF_LIST)),
  );
  return isOther ? `查的是「${described}」，请看一下是不是你要问的。` : "";
}

/** The answer to a whole sentence, with a word about what may be misread in it. */
export async function withDoubt(sentence: Sentence, reply: AssistantReply): Promise<AssistantReply> {
  const doubt = reply.answer.endsWith("？") ? "" : doubtOf(sentence, await listen(sentence), reply);
  return doubt ? { ...reply, answer: `${reply.answer}\n**${doubt}**` } : reply;
}
