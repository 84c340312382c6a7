import { displayDateTime } from "../../../../core/basics/dates";
import type { SheetProps } from "../layoutModel";
import { LINE_TABLES } from "../lineTable";
import { customerText, endText, orDash } from "../quoteTexts";
import "./amber.css";
import {
  Contact,
  Facts,
  Letterhead,
  Lines,
  labelled,
  QuoteFootBlock,
  QuoteSignBlock,
  QuoteTermsBlock,
  QuoteTotalsBlock,
  Title,
  ValidityNote,
} from "./blocks";
import { LineRows } from "./LineRows";

/** 商务金橙 */
export function AmberQuoteLayout({ quote, settings, model }: SheetProps) {
  return (
    <>
      <header className="q-head">
        <Letterhead model={model} settings={settings} bank={labelled("开户行：", model.issuerBank)} />
        <div className="buyer">
          <small>购货单位</small>
          <strong>{customerText(quote)}</strong>
          <Contact quote={quote} />
          <Lines texts={[labelled("地址：", quote.address)]} />
        </div>
      </header>
      <Title quote={quote} />
      <Facts
        className="q-band"
        facts={[
          ["销售员", orDash(quote.operatorName)],
          ["报价单号", quote.code],
          ["报价日期", displayDateTime(quote.date)],
          ["有效期至", endText(quote)],
        ]}
      />
      <LineRows table={LINE_TABLES.amber} model={model} />
      <div className="q-bottom">
        <QuoteTermsBlock quote={quote} title="条款和条例" />
        <QuoteTotalsBlock quote={quote} />
        <ValidityNote quote={quote} />
      </div>
      <QuoteSignBlock model={model} />
      <QuoteFootBlock model={model} quote={quote} />
    </>
  );
}
