// Learns from sentences of print shops what they want, and who is who in them.
//   npx tsx tools/data/learn.ts          learns from all of them
//   npx tsx tools/data/learn.ts --try    learns from most, and tells how it reads the others
// sentences.txt has one sentence a line, behind the words that are true of it. In most, {w:whoever it is for}, {t:talk} and
// {g:what no longer holds} are marked; "bare" are those that nobody has looked through for that. N stands for a customer's name,
// 某某 for anybody else's.
// Sentences that the assistant misread are worth adding, with what they really mean; those with "again" are learnt several times.
import { readFileSync, writeFileSync } from "node:fs";
import { buildCatalogProducts } from "../../app/renderer/core/catalog";
import { SURNAMES } from "../../app/renderer/core/reading/customers";
import { type Learnt, likely, recall } from "../../app/renderer/core/reading/learnt/chain";
import { signsOfAll, signsOfEach } from "../../app/renderer/core/reading/learnt/signs";
import { ROLES, WANTS, type Want } from "../../app/renderer/core/reading/learnt/states";
import { type Piece, textOf } from "../../app/renderer/core/reading/pieces";
import { plainText } from "../../app/renderer/core/reading/plainText";
import { readWords } from "../../app/renderer/core/reading/readSentence";

const ROUNDS = 8;
/** What is learnt is the mean of the last ones: a single sentence more should not turn others over. */
const MEAN_OF = 4;
/** Signs of fewer sentences tell of these and not of the language. */
const LEAST_SENTENCES = 2;
/** So many are kept, those that tell most. */
const KEPT = { roles: 25_000, wants: 9000, trait: 1500 };
const LEAST_OF_A_TRAIT = 40;
const WEIGHT_STEP = 0.05;
const TIMES_AGAIN = 4;
const TIMES_NAMED = 10;
/** These tell nothing of what a question is about. */
const PLAIN = ["ask", "bare", "again"];
const TODAY = new Date("2027-03-17T10:00:00");

const SHOP = {
  products: buildCatalogProducts(),
  customerNames: [
    ...["启明小学", "华兴科技有限公司", "蓝天设计院", "李姐面馆", "王建国"],
    ...["海棠印务", "滨江社区", "金鼎物业", "东方律所", "小米粒幼儿园"],
  ],
  supplierNames: ["恒丰纸业", "长城墨业"],
  colleagueNames: ["小李", "王芳", "小陈"],
  accountNames: ["现金抽屉", "微信零钱", "支付宝", "对公账户"],
  expenseCategories: ["房租", "水电费", "宽带话费", "员工工资", "办公耗材", "运费快递", "业务招待"],
};
const MARKED: Record<string, number> = { w: 1, t: 2, g: 3 };

// The same at every run, and of each sentence by itself: one more changes neither the names nor the places of the others.
let seed = 7;
const sow = (text: string) => {
  seed = [...text].reduce((sum, char) => (sum * 31 + (char.codePointAt(0) ?? 0)) % 2147483647, 7) || 1;
};
const draw = (below: number) => {
  seed = (seed * 16807) % 2147483647;
  return seed % below;
};

const GIVEN = [
  ..."建国伟强娜芳丽敏静磊洋勇艳杰娟涛明超秀兰霞平刚桂英华玉萍红玲芬燕彬斌宇浩轩梓涵欣怡子豪志文军海波晓春雪梅峰龙飞鹏辉凯亮佳慧婷雨思琪俊林",
];
const TITLES = ["老师", "老板", "姐", "哥", "总", "师傅", "经理", "主任", "阿姨", "医生"];
const oneOf = (all: readonly string[]) => all[draw(all.length)] ?? "";
/** 陈建国, 李娜, 老周, 小马 and 孙老板 */
function anybody(): string {
  const family = oneOf([...SURNAMES]);
  const way = draw(8);
  if (way < 4) return family + oneOf(GIVEN) + oneOf(GIVEN);
  if (way === 4) return family + oneOf(GIVEN);
  return way === 5 ? oneOf(["老", "小"]) + family : family + oneOf(TITLES);
}

interface Read {
  line: string;
  traits: readonly string[];
  pieces: readonly Piece[];
  /** By character. */
  roles: readonly number[];
}

function readLine(line: string): Read {
  const [traits = "", marked = ""] = line.split("\t");
  const said = marked.replace(/N/g, () => oneOf(SHOP.customerNames)).replace(/某某/g, anybody);
  const parts = [...said.matchAll(/\{([wtg]):([^{}]*)\}|[^{}]+/g)];
  const text = parts.map(([all, , own]) => own ?? all).join("");
  const roles = parts.flatMap(([all, letter = "", own]) => [...(own ?? all)].map(() => MARKED[letter] ?? 0));
  const plain = plainText(text);
  const isWritten = plain.length === text.length && !traits.includes("bare");
  // What is written otherwise has its marks in other places.
  return { line, traits: traits.split(","), pieces: readWords(plain, SHOP, TODAY), roles: isWritten ? roles : [] };
}

/** A chain of places, each with its signs and the state that is right there. */
interface Example {
  read: Read;
  signs: string[][];
  states: readonly number[];
}

/** Each weight has a step of its own, which becomes smaller the more it has moved. */
function learnFrom(examples: readonly Example[], count: number, signs: readonly string[]) {
  const placeOf = new Map(signs.map((sign, place) => [sign, place]));
  const chains = examples.map((example) => ({
    states: example.states,
    signs: example.signs.map((own) => [...new Set(own)].flatMap((sign) => placeOf.get(sign) ?? [])),
  }));
  const states = Array.from({ length: count }, (_, state) => state);
  const weights = new Float64Array(signs.length * count);
  const moved = new Float64Array(weights.length).fill(0.01);
  const turns = new Float64Array(count * count);
  const turnsMoved = new Float64Array(count * count).fill(0.01);
  const turnsOf = () => states.map((from) => states.map((to) => turns[from * count + to] ?? 0));
  const move = (all: Float64Array, steps: Float64Array, at: number, error: number) => {
    const slope = error + 0.0001 * (all[at] ?? 0);
    steps[at] = (steps[at] ?? 0) + slope * slope;
    all[at] = (all[at] ?? 0) - (0.05 * slope) / Math.sqrt(steps[at] ?? 1);
  };
  const mean = new Float64Array(weights.length);
  for (let round = 0; round < ROUNDS; round++) {
    for (const chain of chains) {
      const scores = chain.signs.map((own) =>
        states.map((state) => own.reduce((sum, sign) => sum + (weights[sign * count + state] ?? 0), 0)),
      );
      const chances = likely(scores, turnsOf());
      for (const [place, own] of chain.signs.entries())
        for (const state of states) {
          const error = (chances.states[place]?.[state] ?? 0) - Number(chain.states[place] === state);
          if (Math.abs(error) > 0.001) for (const sign of own) move(weights, moved, sign * count + state, error);
        }
      for (let place = 1; place < chain.signs.length; place++)
        chances.turns(place).forEach((row, from) => {
          row.forEach((chance, to) => {
            const isSo = chain.states[place - 1] === from && chain.states[place] === to;
            move(turns, turnsMoved, from * count + to, chance - Number(isSo));
          });
        });
    }
    if (round >= ROUNDS - MEAN_OF)
      for (const [at, weight] of weights.entries()) mean[at] = (mean[at] ?? 0) + weight / MEAN_OF;
  }
  /** What the sign tells of each state, beside what it tells of the first one. */
  const weightsOf = (place: number) =>
    states.map((state) => (mean[place * count + state] ?? 0) - (mean[place * count] ?? 0));
  return { weightsOf, turns: turnsOf() };
}

function learn(examples: readonly Example[], count: number, kept: number, fewTell = 0): Learnt {
  const found = new Map<string, number>();
  for (const { signs } of examples)
    for (const sign of new Set(signs.flat())) found.set(sign, (found.get(sign) ?? 0) + 1);
  const frequent = [...found].filter(([, times]) => times >= LEAST_SENTENCES).map(([sign]) => sign);
  const first = learnFrom(examples, count, frequent);
  const trustIn = (sign: string) => {
    const times = found.get(sign) ?? 0;
    return times / (times + fewTell);
  };
  const telling = frequent
    .map((sign, place) => ({ sign, most: trustIn(sign) * Math.max(...first.weightsOf(place).map(Math.abs)) }))
    .sort((a, b) => b.most - a.most)
    .slice(0, kept)
    .map(({ sign }) => sign);
  const { weightsOf, turns } = learnFrom(examples, count, telling);
  const groups = new Map<string, string[]>();
  telling.forEach((sign, place) => {
    const [, ...steps] = weightsOf(place).map((weight) => Math.round((trustIn(sign) * weight) / WEIGHT_STEP));
    const key = steps.join(" ");
    if (steps.some((step) => step !== 0)) groups.set(key, [...(groups.get(key) ?? []), sign]);
  });
  return {
    step: WEIGHT_STEP,
    turns: turns.map((row) => row.map((turn) => Math.round(turn * 100) / 100)),
    signs: [...groups].map(([steps, signs]) => [steps, ...signs].join("\t")).join("\n"),
  };
}

const read = readFileSync(new URL("sentences.txt", import.meta.url), "utf8")
  .trim()
  .split("\n")
  .flatMap((line) =>
    // Each time with another name.
    Array.from(
      { length: line.includes("某某") ? TIMES_NAMED : /^[^\t]*,again/.test(line) ? TIMES_AGAIN : 1 },
      (_, time) => {
        sow(`${time}${line}`);
        return { read: readLine(line), place: draw(1e9) };
      },
    ),
  )
  .sort((a, b) => a.place - b.place)
  .map(({ read }) => read);

interface Task {
  /** Of the state that each place can have. */
  names: readonly string[];
  kept: number;
  /** A sign of as many sentences weighs half of what these tell: an odd word that two of them share decides nothing. */
  fewTell?: number;
  examples: readonly Example[];
}

const wholes = read.map((read) => ({
  read,
  signs: [
    signsOfAll(
      read.pieces,
      read.roles.map((role) => ROLES[role]),
    ),
  ],
}));
/** What is true of some: an order of several things, or a question about a list, and how that is narrowed down. */
const traits = [...new Set(read.flatMap(({ traits }) => traits.slice(1)))].filter(
  (trait) => !PLAIN.includes(trait) && read.filter(({ traits }) => traits.includes(trait)).length >= LEAST_OF_A_TRAIT,
);

const ROLES_TASK: Task = {
  names: ROLES,
  kept: KEPT.roles,
  examples: read
    .filter(({ roles }) => roles.length > 0)
    .map((read) => ({ read, signs: signsOfEach(read.pieces), states: read.roles })),
};
const WANTS_TASK: Task = {
  names: WANTS,
  kept: KEPT.wants,
  fewTell: 2,
  examples: wholes.map((whole) => ({ ...whole, states: [WANTS.indexOf(whole.read.traits[0] as Want)] })),
};
const taskOf = (trait: string): Task => ({
  names: ["no", trait],
  kept: KEPT.trait,
  // Only orders are told of several things, and only some questions of their lists.
  examples: wholes
    .filter(({ read: { traits } }) =>
      trait === "several" ? traits[0] === "order" : traits[0] === "ask" && traits.some((each) => !PLAIN.includes(each)),
    )
    .map((whole) => ({ ...whole, states: [Number(whole.read.traits.includes(trait))] })),
});

const isTrial = process.argv.includes("--try");
function run({ names, kept, fewTell, examples }: Task): Learnt {
  const most = isTrial ? Math.floor(examples.length * 0.9) : examples.length;
  const learnt = learn(examples.slice(0, most), names.length, kept, fewTell);
  console.log(`${names.slice(0, 3).join(", ")}…: ${examples.length} sentences`);
  if (isTrial) tellTrial(names, examples.slice(most), recall(learnt));
  return learnt;
}
const write = (name: string, learnt: object) =>
  isTrial ||
  writeFileSync(
    new URL(`../../app/renderer/core/reading/learnt/${name}.data.json`, import.meta.url),
    `${JSON.stringify(learnt)}\n`,
  );
write("roles", run(ROLES_TASK));
write("wants", run(WANTS_TASK));
write("traits", Object.fromEntries(traits.map((trait) => [trait, run(taskOf(trait))])));

/** What it reads otherwise than a person did, and how often. */
function tellTrial(names: readonly string[], others: readonly Example[], recalled: ReturnType<typeof recall>) {
  const counts = new Map(names.map((state) => [state, { there: 0, found: 0, right: 0 }]));
  for (const { read, signs, states } of others) {
    const found = recalled(signs).map((chances) => chances.indexOf(Math.max(...chances)));
    for (const [place, state] of states.entries()) {
      const [wanted, told] = [counts.get(names[state] ?? ""), counts.get(names[found[place] ?? 0] ?? "")];
      if (wanted) wanted.there++;
      if (told) told.found++;
      if (wanted && wanted === told) wanted.right++;
    }
    if (states.every((state, place) => state === found[place])) continue;
    const said = [...textOf(read.pieces)];
    const told = names === ROLES ? said.map((char, at) => (found[at] ? char : "·")).join("") : names[found[0] ?? 0];
    console.log(`${read.line}\n    ${told}`);
  }
  const part = (of: number, all: number) => (all > 0 ? of / all : 0).toFixed(2);
  for (const [state, { there, found, right }] of counts)
    console.log(
      `${state}: ${there} there, ${part(right, there)} of them found; ${part(right, found)} of those found are right`,
    );
}
