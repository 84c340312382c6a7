import { type CSSProperties, type Ref, useImperativeHandle, useLayoutEffect, useRef } from "react";
import { PAPER_PRESETS, PIXELS_PER_MM } from "../../../documents/print";
import { buildQuoteLayoutModel, type LayoutImages, type SheetProps } from "./layoutModel";
import type { QuoteLayoutEntry } from "./layouts";

const A4_HEIGHT = Math.ceil(PAPER_PRESETS.a4.heightMm * PIXELS_PER_MM);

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
  // A quote that needs several sheets is laid out differently on the printer.
  useLayoutEffect(() => {
    const element = paper.current;
    element?.toggleAttribute("data-flows", element.offsetHeight > A4_HEIGHT);
  });
  return (
    <article ref={paper} className={`paper quote-paper q-${id}`} style={{ "--accent": accent } as CSSProperties}>
      <Comp quote={quote} settings={settings} model={buildQuoteLayoutModel(quote, settings, imgMap)} />
    </article>
  );
}
