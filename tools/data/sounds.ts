// Learns from sentences of print shops how they sound: as an order or a question, of one thing or several.
//   npx tsx tools/data/sounds.ts
// sentences.txt has one sentence a line, behind the words that are true of it; N stands for a customer's name. Sentences that
// the assistant misread are worth adding, with what they really mean.
import { readFileSync, writeFileSync } from "node:fs";
import { gramsOf } from "../../app/renderer/assistant/answers/sound/grams";

/** Grams of fewer sentences tell of these and not of the language. */
const LEAST_SENTENCES = 4;
const LEAST_OF_A_TRAIT = 40;
const GRAMS_OF_A_TRAIT = 1500;
const WEIGHT_STEP = 0.05;

interface Example {
  traits: ReadonlySet<string>;
  grams: readonly string[];
}

const lines = readFileSync(new URL("sentences.txt", import.meta.url), "utf8")
  .trim()
  .split("\n");
const examples: Example[] = lines.map((line) => {
  const [traits = "", sentence = ""] = line.split("\t");
  return { traits: new Set(traits.split(",")), grams: gramsOf(sentence) };
});
// The order matters a little to what is learnt; a list sorted by its authors would be a bad one.
let seed = 7;
const draw = () => (seed = (seed * 16807) % 2147483647);
const shuffled = examples.map((example) => ({ example, place: draw() })).sort((a, b) => a.place - b.place);

function countAll(lists: readonly Iterable<string>[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const list of lists) for (const one of list) counts.set(one, (counts.get(one) ?? 0) + 1);
  return counts;
}
const frequent = (lists: readonly Iterable<string>[], least: number) =>
  [...countAll(lists)].filter(([, count]) => count >= least).map(([one]) => one);

/** Logistic regression, each weight with a step of its own. */
function learn(trait: string, grams: readonly string[], rounds: number) {
  const weights = new Map(grams.map((gram) => [gram, 0]));
  const moved = new Map<string, number>();
  let bias = 0;
  let biasMoved = 0.01;
  for (let round = 0; round < rounds; round++) {
    for (const { example } of shuffled) {
      const known = example.grams.filter((gram) => weights.has(gram));
      const sum = known.reduce((sum, gram) => sum + (weights.get(gram) ?? 0), bias);
      const error = 1 / (1 + Math.exp(-sum)) - Number(example.traits.has(trait));
      if (Math.abs(error) < 0.001) continue;
      biasMoved += error * error;
      bias -= (0.1 * error) / Math.sqrt(biasMoved);
      for (const gram of known) {
        const weight = weights.get(gram) ?? 0;
        const slope = error + 0.0002 * weight;
        const all = (moved.get(gram) ?? 0.01) + slope * slope;
        moved.set(gram, all);
        weights.set(gram, weight - (0.1 * slope) / Math.sqrt(all));
      }
    }
  }
  return { weights, bias };
}

/** "12 gram|gram" for each weight, in steps. */
function listed(weights: ReadonlyMap<string, number>): string {
  const groups = new Map<number, string[]>();
  for (const [gram, weight] of weights) {
    const steps = Math.round(weight / WEIGHT_STEP);
    if (steps !== 0) groups.set(steps, [...(groups.get(steps) ?? []), gram]);
  }
  return [...groups]
    .sort(([a], [b]) => a - b)
    .map(([steps, grams]) => `${steps}|${grams.join("|")}`)
    .join("\n");
}

const grams = frequent(
  examples.map((example) => example.grams),
  LEAST_SENTENCES,
);
const traits = frequent(
  examples.map((example) => example.traits),
  LEAST_OF_A_TRAIT,
);
const table = Object.fromEntries(
  traits.map((trait) => {
    const first = [...learn(trait, grams, 4).weights].sort(([, a], [, b]) => Math.abs(b) - Math.abs(a));
    const { weights, bias } = learn(
      trait,
      first.slice(0, GRAMS_OF_A_TRAIT).map(([gram]) => gram),
      12,
    );
    return [trait, { bias: Math.round(bias / WEIGHT_STEP), grams: listed(weights) }];
  }),
);
const target = new URL("../../app/renderer/assistant/answers/sound/sounds.data.json", import.meta.url);
writeFileSync(target, `${JSON.stringify({ step: WEIGHT_STEP, traits: table }, null, 1)}\n`);
