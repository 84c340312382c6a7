import { type CSSProperties, type Ref, useImperativeHandle, useLayoutEffect, useRef } from "react";
import { PAPER_PRESETS, PIXELS_PER_MM } from "../../../documents/print";
import { buildQuoteLayoutModel, type LayoutImages, type SheetProps } from "./layoutModel";
import type { QuoteLayoutEntry } from "./layouts";

/** Twelve lines should fit one page. */
const ROOMY_ROWS = 8;
const A4_HEIGHT = Math.ceil(PAPER_PRESETS.a4.heightMm * PIXELS_PER_MM);

/** Makes the lines of a title about equally long: the last one would often hold a single character. */
function balanceLines(title: HTMLElement) {
  const { style } = title;
  style.maxWidth = "";
  style.whiteSpace = "nowrap";
  const oneLine = title.offsetHeight;
  style.whiteSpace = "";
  const height = title.offsetHeight;
  if (height <= oneLine) return;
  let [tooNarrow, enough] = [0, title.offsetWidth];
  while (enough - tooNarrow > 4) {
    const width = (tooNarrow + enough) / 2;
    style.maxWidth = `${width}px`;
    if (title.offsetHeight > height) tooNarrow = width;
    else enough = width;
  }
  // Other zooms round the characters' widths differently.
  style.maxWidth = `${Math.ceil(enough * 1.01)}px`;
}

interface QuotePaperProps extends Omit<SheetProps, "model"> {
  /** The pictures of the lines by their ids. */
  imgMap: LayoutImages;
  layout: QuoteLayoutEntry;
  /** Gets the element that is printed and exported. */
  ref?: Ref<HTMLElement>;
}

/** A quote on its paper, as the customer gets it. */
export function QuotePaper({ layout: { id, accent, Comp }, ref, quote, settings, imgMap }: QuotePaperProps) {
  const paper = useRef<HTMLElement>(null);
  useImperativeHandle(ref, () => paper.current as HTMLElement);
  // A quote of many rows is set closer, and so is one that then fits a sheet, without the blank rows at its end. One that
  // needs several sheets is laid out differently on the printer.
  useLayoutEffect(() => {
    const element = paper.current;
    if (!element) return;
    const title = element.querySelector<HTMLElement>("h1 > span");
    if (title) balanceLines(title);
    const isTooTall = () => element.offsetHeight > A4_HEIGHT;
    const isLong = element.querySelectorAll(".lines tbody > tr").length > ROOMY_ROWS;
    element.toggleAttribute("data-dense", isLong);
    element.toggleAttribute("data-full", false);
    if (isTooTall()) element.toggleAttribute("data-full", true);
    if (isTooTall()) element.toggleAttribute("data-dense", true);
    if (isTooTall()) element.toggleAttribute("data-dense", isLong);
    element.toggleAttribute("data-flows", isTooTall());
  });
  return (
    <article ref={paper} className={`paper quote-paper q-${id}`} style={{ "--accent": accent } as CSSProperties}>
      <Comp quote={quote} settings={settings} model={buildQuoteLayoutModel(quote, settings, imgMap)} />
    </article>
  );
}
