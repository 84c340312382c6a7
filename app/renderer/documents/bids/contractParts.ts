/*
 * Turns the content of a contract into blocks that different contract papers can share: numbered
 * clauses, the table of lines, the total, the payee's account and the place to sign. A
 * `ContractPaper` takes one `ContractContent` and gives back a list of blocks for each page, and
 * the helpers pick what they need from that same content. They keep no state, so a paper may call
 * them in whatever order it prints.
 */
import { chineseCapitalAmount, formatFixed } from "../../core/basics/numbers";
import { trimmed } from "../../core/basics/texts";
import type { BidContract } from "../../core/records/bids";
import type { QuoteItem } from "../../core/records/quote";
import type { BidDocBlock, BidDocColumn } from "./bidDoc";
import { facts, line } from "./blocks";
import type { ContractParty, ContractTerms } from "./contracts";

// What the papers of several contracts have in common.

export interface ContractContent {
  contract: BidContract;
  name: string;
  signDate: string;
  a: ContractParty;
  b: ContractParty;
  items: readonly QuoteItem[];
  amount: number;
  terms: ContractTerms;
}

/** One list of blocks for each page. */
export type ContractPaper = (content: ContractContent) => BidDocBlock[][];

export const para = (text: string) => line(text, { spaceAfterMm: 1.2 });
/**
 * Numbering starts at 1 on each call: two texts become "1、…" and "2、…", so a list that runs on
 * must be passed in one call.
 */
export const clauses = (...texts: readonly string[]) => texts.map((text, index) => para(`${index + 1}、${text}`));
/**
 * A list of one or none, so that a paper can spread it and a blank note leaves no gap.
 */
export const noteOf = ({ contract: { note } }: ContractContent) => (trimmed(note) ? [para(trimmed(note))] : []);
/** 12000 alone would leave open of what. */
export const qtyOf = ({ qty, unit }: QuoteItem) => `${qty}${trimmed(unit)}`;
export const yuan = (amount: number) => formatFixed(amount);

export const amountLine = ({ amount }: ContractContent): BidDocBlock => ({
  type: "paragraph",
  align: "right",
  runs: [
    { text: `合计 ￥${yuan(amount)}\u3000`, bold: true, size: 11 },
    { text: `大写（人民币）：${chineseCapitalAmount(amount)}`, size: 10 },
  ],
  spaceAfterMm: 2,
});

type TableColumn = readonly [
  label: string,
  widthMm: number,
  cell: (item: QuoteItem) => string,
  align?: "center" | "right",
];

/**
 * Each row has one cell per column, in column order. `align` and `footer` are left out as keys,
 * not set to undefined, when they are not given.
 */
export const lineTable = (
  items: readonly QuoteItem[],
  columns: readonly TableColumn[],
  footer?: string[],
): BidDocBlock => ({
  type: "table",
  columns: columns.map(([label, widthMm, , align]): BidDocColumn => ({ label, widthMm, ...(align && { align }) })),
  rows: items.map((item) => columns.map(([, , cell]) => cell(item))),
  ...(footer && { footer }),
});

export const HANDWRITTEN_DATE = "年　　　月　　　日";

/** Room to sign for both parties, who are called what the contract calls them. */
export function seals({ a, b }: ContractContent, serviceSide: string): BidDocBlock {
  const side = (name: string, { leader, phone }: ContractParty) => ({
    title: `${name}（盖章）`,
    lines: [`负责人：${leader}`, `电话：${phone}`, "", HANDWRITTEN_DATE],
  });
  return { type: "sign", left: side("甲方（委托方）", a), right: side(`乙方（${serviceSide}）`, b) };
}

export const payee = ({ b }: ContractContent) =>
  facts(["收款单位", b.name], ["开户银行", b.bank], ["银行账号", b.account]);

/**
 * Built once on loading and shared, with numbers of its own from 1.
 */
export const OPEN_POINTS = clauses(
  "本合同未尽事宜，由双方协商签订补充协议，补充协议与本合同具有同等法律效力。",
  "本合同一式两份，甲乙双方各执一份，自双方签字并盖章之日起生效。",
);
