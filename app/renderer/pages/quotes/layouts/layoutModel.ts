import { trimmed } from "../../../core/basics/texts";
import type { ImageRecord } from "../../../core/records/image";
import type { Quote, QuoteItem } from "../../../core/records/quote";
import type { Settings } from "../../../core/records/settings";
import { shopDisplayName } from "../../../parts/shopName";

// What all layouts draw from: the lines in order and in groups, and who quotes.

export type LayoutImages = Readonly<Record<string, Pick<ImageRecord, "url">>>;

/** What each layout draws one sheet from. */
export interface SheetProps {
  quote: Quote;
  settings: ShopFields;
  model: QuoteLayoutModel;
}

export type ShopFields = Pick<Settings, "storeName" | "branchName" | "address" | "phone" | "wechat" | "logoUrl">;

export interface LayoutRow {
  /** The line's place in the quote, from 1; under group names the numbers may jump. */
  seq: number;
  item: QuoteItem;
  shot?: Pick<ImageRecord, "url">;
}

export interface QuoteLayoutModel {
  groups: { name: string; rows: LayoutRow[] }[];
  rows: LayoutRow[];
  /** Lines that are charged for, and how many of them show a picture. */
  billedCount: number;
  shotCount: number;
  /** Who quotes: the shop, or the bidding entity that issues the quote. */
  storeName: string;
  /** The shop's mark; it never stands beside the name of another company. */
  logoUrl: string;
  partyAddress: string;
  partyPhone: string;
  /** Both empty without an issuer. */
  issuerMeta: string[];
  issuerBank: string;
}

const filled = (...texts: (string | undefined)[]) => texts.filter((text): text is string => Boolean(text));

export function buildQuoteLayoutModel(quote: Quote, settings: ShopFields, imgMap: LayoutImages): QuoteLayoutModel {
  const rows = quote.items.map((item, index): LayoutRow => {
    const shot = Object.hasOwn(imgMap, item.imageId) ? imgMap[item.imageId] : undefined;
    return { seq: index + 1, item, ...(shot && { shot }) };
  });
  const groups = new Map<string, LayoutRow[]>();
  for (const row of rows) {
    const name = trimmed(row.item.group) || "其他";
    const group = groups.get(name);
    if (group) group.push(row);
    else groups.set(name, [row]);
  }
  const billed = rows.filter(({ item }) => trimmed(item.name) !== "" && item.qty > 0);
  return {
    groups: [...groups].map(([name, rows]) => ({ name, rows })),
    rows,
    billedCount: billed.length,
    shotCount: billed.filter(({ shot }) => shot).length,
    ...letterheadOf(quote, settings),
  };
}

function letterheadOf({ issuer }: Quote, settings: ShopFields) {
  const shop = { storeName: shopDisplayName(settings), partyAddress: settings.address, partyPhone: settings.phone };
  if (!issuer) return { ...shop, logoUrl: settings.logoUrl ?? "", issuerMeta: [], issuerBank: "" };
  const partyAddress = issuer.address || shop.partyAddress;
  const partyPhone = issuer.phone || shop.partyPhone;
  return {
    storeName: issuer.name || issuer.legalName || shop.storeName,
    logoUrl: "",
    partyAddress,
    partyPhone,
    issuerMeta: filled(partyAddress, partyPhone && `电话 ${partyPhone}`),
    issuerBank: filled(issuer.bankName, issuer.bankAccount).join(" "),
  };
}

export const shopMetaLines = ({ address, phone, wechat }: ShopFields): string[] =>
  filled(address, phone && `电话 ${phone}`, wechat && `微信 ${wechat}`);

/** Under the name of who quotes: how to reach them. */
export const letterheadMetaLines = ({ issuerMeta }: Pick<QuoteLayoutModel, "issuerMeta">, settings: ShopFields) =>
  issuerMeta.length > 0 ? issuerMeta : shopMetaLines(settings);
