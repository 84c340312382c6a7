import { trimmed } from "../../../core/basics/texts";
import type { BidPackage, BidSubject } from "../../../core/records/bids";
import type { DateText } from "../../../core/records/common";
import type { BidPriceRow } from "./priceRows";

/** Something that a package lacks before its papers are made. */
export interface BidCheck {
  /** The same for the same finding, however often it is looked for. */
  id: string;
  /** An error keeps the full package from being exported. */
  level: "error" | "warn";
  title: string;
  detail: string;
  /** The entity that it is about. */
  subjectId?: string;
  /** That entity's place and name, with which the title begins, where it lacks something of its own. */
  firm?: string;
}

export type CheckedLine = Pick<BidPriceRow, "name" | "qty" | "prices">;

export interface CheckInput {
  pkg: BidPackage;
  /** All of the library. */
  subjects: readonly BidSubject[];
  lines: readonly CheckedLine[];
  today?: DateText;
}

const finding =
  (level: BidCheck["level"]) =>
  (isFound: boolean, id: string, title: string, detail: string): BidCheck[] =>
    isFound ? [{ id, level, title, detail }] : [];

export const error = finding("error");
export const warn = finding("warn");

export const isBlank = (text: string | undefined) => trimmed(text) === "";
