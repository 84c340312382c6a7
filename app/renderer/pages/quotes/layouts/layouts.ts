import type { ComponentType } from "react";
import type { SheetProps } from "./layoutModel";
import { type QuoteLayoutId, SLATE_ROWS } from "./lineTable";
import { AmberQuoteLayout } from "./sheets/Amber";
import { ClassicQuoteLayout } from "./sheets/Classic";
import { InquiryQuoteLayout } from "./sheets/Inquiry";
import { MagentaQuoteLayout } from "./sheets/Magenta";
import { MonoQuoteLayout } from "./sheets/Mono";
import { SlateQuoteLayout } from "./sheets/Slate";
import { VioletQuoteLayout } from "./sheets/Violet";

export interface QuoteLayoutEntry {
  /** As quotes store it. */
  id: QuoteLayoutId;
  name: string;
  hint: string;
  accent: string;
  /** The footer closes the frame around the sheet, on every page: nothing may stand between. */
  isFramed?: true;
  /** Draws one sheet; its paper carries the class `q-` with the id, and the accent. */
  Comp: ComponentType<SheetProps>;
}

const CLASSIC: QuoteLayoutEntry = {
  id: "classic",
  name: "经典绿",
  hint: "原来的版式：留白充足、品牌绿主色",
  accent: "#4caf50",
  Comp: ClassicQuoteLayout,
};

/** In the order in which they are offered; the first is the default. */
export const QUOTE_LAYOUTS: readonly QuoteLayoutEntry[] = [
  CLASSIC,
  {
    id: "mono",
    name: "极简黑白",
    hint: "黑白细线框，像一张正式的公司报价单",
    accent: "#1a1a1a",
    isFramed: true,
    Comp: MonoQuoteLayout,
  },
  {
    id: "amber",
    name: "商务金橙",
    hint: "金橙色带信息条 + 橙色表头，适合工程 / 印刷报价",
    accent: "#d98a12",
    Comp: AmberQuoteLayout,
  },
  {
    id: "magenta",
    name: "商务紫红",
    hint: "金额总计大字 + 紫红表头，偏设计服务报价",
    accent: "#8e2a55",
    Comp: MagentaQuoteLayout,
  },
  {
    id: "violet",
    name: "通用深紫",
    hint: "深紫标题带 + 双行信息表，稳重通用",
    accent: "#4b2b6b",
    Comp: VioletQuoteLayout,
  },
  {
    id: "inquiry",
    name: "标准询价",
    hint: "居中大标题 + 左标签右内容分段表，询价单式样",
    accent: "#3f3f3f",
    Comp: InquiryQuoteLayout,
  },
  {
    id: "slate",
    name: "简洁黑头",
    hint: `黑底白字表头 + 固定 ${SLATE_ROWS} 行，简洁大方`,
    accent: "#222222",
    isFramed: true,
    Comp: SlateQuoteLayout,
  },
];

/** The layout that a quote names; the default for a name that this program does not know. */
export const quoteLayoutMeta = (id: string | null | undefined): QuoteLayoutEntry =>
  QUOTE_LAYOUTS.find((layout) => layout.id === id) ?? CLASSIC;

export const resolveQuoteLayout = (id: string | null | undefined): QuoteLayoutId => quoteLayoutMeta(id).id;
