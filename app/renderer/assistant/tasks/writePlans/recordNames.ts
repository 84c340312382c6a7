import { foldName, trimmed } from "../../../core/basics/texts";
import type { Goods } from "../../../core/reading/priceList";
import { readSentence, type ShopWords } from "../../../core/reading/readSentence";
import type { Customer } from "../../../core/records/customer";
import type { Account, Expense } from "../../../core/records/money";
import type { Product } from "../../../core/records/product";
import type { Supplier } from "../../../core/records/purchasing";
import { findOffers } from "../../../extract/drafts/matchProducts";
import { readItems } from "../../../extract/drafts/wantedItems";
import type { WriteEntity } from "../../answers/records/writeTools";
import { shopWords } from "../../answers/shopWords";

// Which record a sentence means, and what a new one is to be called.

export interface PlanRecords {
  customers: readonly Customer[];
  products: readonly Product[];
  suppliers: readonly Supplier[];
  accounts: readonly Account[];
  expenses: readonly Expense[];
}

/** A record as far as its name is concerned; older ones may lack texts. */
export interface NamedRecord {
  id: string;
  name: string;
  spec?: string;
  /** These three have products alone. */
  category?: string;
  price?: number;
  stock?: number;
  phone?: string;
  remark?: string;
}

/** The records among which a name is looked for; none for the kinds without names. */
export function recordsOf(entity: WriteEntity, records: PlanRecords): readonly NamedRecord[] {
  const lists: Partial<Record<WriteEntity, readonly NamedRecord[]>> = {
    customer: records.customers,
    product: records.products,
    supplier: records.suppliers,
    account: records.accounts,
  };
  return (lists[entity] ?? []).filter(({ name }) => foldName(trimmed(name)) !== "");
}

/** The record with what tells it from others of the same name. */
export function recordChoiceLabel({ name, spec, phone }: NamedRecord): string {
  const detail = trimmed(spec) || trimmed(phone);
  return detail ? `${name} · ${detail}` : name;
}

const CHOICES = 5;

/** In how many pieces the name holds all of the text: A4黑白 is 黑白打印，A4，单面 in two. None when a part is missing. */
function piecesIn(name: string, text: string): number {
  let [rest, pieces] = [text, 0];
  while (rest) {
    let length = rest.length;
    while (length > 1 && !name.includes(rest.slice(0, length))) length--;
    if (length < 2) return Number.POSITIVE_INFINITY;
    rest = rest.slice(length);
    pieces++;
  }
  return pieces;
}

/** The records that hold the text in the fewest pieces: A4彩色打印 is no black print on coloured paper. */
function findByPieces<Named extends NamedRecord>(records: readonly Named[], text: string): Named[] {
  const found = records.map((record) => ({ record, pieces: piecesIn(foldName(record.name), text) }));
  const fewest = Math.min(...found.map(({ pieces }) => pieces));
  const all = found.filter(({ pieces }) => pieces === fewest && Number.isFinite(pieces)).map(({ record }) => record);
  // A1蓝图 is 蓝图，A1, and not 加长蓝图，A1 + 1/4.
  const isVariantOf = (one: Named) => (other: Named) =>
    Number.isFinite(piecesIn(foldName(other.name), foldName(one.name)));
  const plain = all.find((one) => all.every(isVariantOf(one)));
  return plain ? [plain] : all;
}

/** A4彩打 is called 彩色打印，A4 in the price list: found as an order finds it. */
function findAsOrdered<Named extends NamedRecord>(records: readonly Named[], name: string): Named[] {
  const goods = records.filter((record): record is Named & Goods => record.price !== undefined);
  const [offer, other] = findOffers(readItems(readSentence(name, { products: goods }).pieces, goods), goods);
  return offer && !other && offer.unmet.length === 0 ? [...offer.products] : [];
}

/** The one record that a name means, or those that it may mean. */
export function matchRecordByName<Named extends NamedRecord>(
  records: readonly Named[],
  name: string,
): { hit?: Named; candidates: Named[] } {
  const wanted = foldName(name);
  if (!wanted) return { candidates: [] };
  const settle = (found: Named[]) =>
    found.length === 1 ? { hit: found[0], candidates: [] } : { candidates: found.slice(0, CHOICES) };
  const equal = records.filter((record) => foldName(record.name) === wanted);
  const chosen = records.filter((record) => foldName(recordChoiceLabel(record)) === wanted);
  if (chosen.length === 1) return settle(chosen);
  if (equal.length > 0) return settle(equal);
  const alike = records.filter((record) => {
    const known = foldName(record.name);
    return known.includes(wanted) || wanted.includes(known);
  });
  const parts = alike.length > 0 ? alike : findByPieces(records, wanted);
  return settle(parts.length > 0 ? parts : findAsOrdered(records, name));
}

/** The names that a change can mean: also of what is no longer sold, which may be sold again. */
export const planWords = (records: PlanRecords): ShopWords => ({ ...shopWords(records), products: records.products });
