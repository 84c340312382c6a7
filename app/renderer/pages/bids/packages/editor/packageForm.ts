import { isSoundDay, wrongDayText } from "../../../../core/basics/dates";
import { formatMoney, roundMoney } from "../../../../core/basics/numbers";
import { trimmed } from "../../../../core/basics/texts";
import type { BidContract, BidPackage } from "../../../../core/records/bids";
import type { Money } from "../../../../core/records/common";
import { contractTitle, packageContracts } from "../../../../documents/bids/contracts";
import { findWrongDay } from "../packageList";
import { type BidPriceRow, findNamelessPrice, isUsableRow, newPriceRow } from "../priceRows";

export interface PackageContent {
  draft: BidPackage;
  rows: readonly BidPriceRow[];
}

/** The package as it is on the page. */
export interface PackageForm extends PackageContent {
  /** As it was opened or last saved. */
  stored: PackageContent;
  /** Counts what was typed, and how much of that was there when it was last saved. */
  edits: number;
  savedEdits: number;
}

export type EditForm = (edit: (form: PackageForm) => Partial<Pick<PackageForm, "draft" | "rows">>) => void;

export const isUnsaved = ({ edits, savedEdits }: PackageForm) => edits !== savedEdits;

/**
 * The form after a save: only what that has changed by itself is taken over, for the user may have typed on. `saved` is the
 * form that was saved, absent when that has failed.
 */
export const afterSave = (form: PackageForm, pkg: BidPackage, saved?: PackageForm): PackageForm => {
  const { id, quotes, status, updatedAt } = pkg;
  return {
    ...form,
    draft: { ...form.draft, id, quotes, status, updatedAt },
    ...(saved && { savedEdits: saved.edits, stored: { draft: pkg, rows: saved.rows } }),
  };
};

export interface Mistake {
  message: string;
  /** The place of the row that it is in, from 0. */
  line?: number;
}

/** What has to be put right before the package can be stored. */
export function findMistake({ draft, rows }: PackageForm): Mistake | undefined {
  if (!rows.some(isUsableRow)) return { message: "请至少填写一行报价明细（名称 + 数量）", line: 0 };
  const nameless = findNamelessPrice(rows);
  if (nameless >= 0) {
    return { message: `第 ${nameless + 1} 行有单价但没有项目名称，请补上名称或删掉这一行`, line: nameless };
  }
  const message = findWrongDay(draft) ?? findWrongContractDay(packageContracts(draft));
  return message ? { message } : undefined;
}

function findWrongContractDay(contracts: readonly BidContract[]): string | undefined {
  const wrong = contracts.findIndex(({ signDate, periodFrom, periodTo }) =>
    [signDate, periodFrom, periodTo].some((day) => day && !isSoundDay(day)),
  );
  return wrong < 0 ? undefined : `第 ${wrong + 1} 份合同：${wrongDayText()}`;
}

// Rows

export const changeRow = (rows: readonly BidPriceRow[], key: string, fields: Partial<BidPriceRow>) =>
  rows.map((row) => (row.key === key ? { ...row, ...fields } : row));

export const changePrice = (rows: readonly BidPriceRow[], key: string, slot: number, price: Money) =>
  rows.map((row) =>
    row.key === key ? { ...row, prices: row.prices.map((old, index) => (index === slot ? price : old)) } : row,
  );

/** The last one stays, or there would be nowhere to type. */
export const removeRow = (rows: readonly BidPriceRow[], key: string) =>
  rows.length > 1 ? rows.filter((row) => row.key !== key) : rows;

export const addRow = (rows: readonly BidPriceRow[], slotCount: number) => [...rows, newPriceRow(slotCount)];

/** How far the firms' totals lie apart, in words. */
export function describeTotals(totals: readonly Money[]): string {
  if (totals.length === 0) return "";
  const difference = roundMoney(Math.max(...totals) - Math.min(...totals));
  return difference === 0 ? "三家合计一致" : `三家合计差 ${formatMoney(difference)}`;
}

// Contracts

/** What contracts a save takes out of the package, by their titles. */
export function removedContracts(stored: BidPackage, saved: BidPackage): string[] {
  const [before, after] = [stored, saved].map((pkg) =>
    packageContracts(pkg).map((contract) =>
      [contractTitle(pkg, contract), trimmed(contract.contractNo)].join(" ").trim(),
    ),
  ) as [string[], string[]];
  const gone = before.filter((title) => !after.includes(title));
  return (gone.length > 0 ? gone : before).slice(0, Math.max(0, before.length - after.length));
}

/** Older packages held a single one in a field of its own. */
export function withContracts(pkg: BidPackage, contracts: readonly BidContract[]): BidPackage {
  const { contracts: _, contract: __, ...rest } = pkg;
  return contracts.length > 0 ? { ...rest, contracts: [...contracts] } : rest;
}
