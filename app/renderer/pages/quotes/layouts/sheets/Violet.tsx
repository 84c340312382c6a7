import { displayDateTime } from "../../../../core/basics/dates";
import type { SheetProps } from "../layoutModel";
import { LINE_TABLES } from "../lineTable";
import { customerText, endText, orDash } from "../quoteTexts";
import {
  Facts,
  Party,
  QuoteFootBlock,
  QuoteSignBlock,
  QuoteTermsBlock,
  QuoteTotalsBlock,
  TitledHead,
  ValidityNote,
} from "./blocks";
import { LineRows } from "./LineRows";
import "./violet.css";

/** 通用深紫 */
export function VioletQuoteLayout({ quote, settings, model }: SheetProps) {
  return (
    <>
      <TitledHead quote={quote} settings={settings} model={model} subtitle="[Quotation]" />
      <Facts
        className="q-tiles"
        facts={[
          ["报价单号", quote.code],
          ["报价日期", displayDateTime(quote.date)],
          ["有效期至", endText(quote)],
          ["销售员", orDash(quote.operatorName)],
        ]}
      />
      <Facts
        className="q-band"
        facts={[
          ["客户", customerText(quote)],
          ["联系人", orDash(quote.contact)],
          ["联系电话", orDash(quote.phone)],
          ["客户地址", orDash(quote.address)],
        ]}
      />
      <LineRows table={LINE_TABLES.violet} model={model} />
      <div className="q-bottom">
        <Party model={model} label="报价方" />
        <QuoteTotalsBlock quote={quote} banded />
        <QuoteTermsBlock quote={quote} title="报价须知" />
        <ValidityNote quote={quote} />
      </div>
      <QuoteSignBlock model={model} />
      <QuoteFootBlock model={model} quote={quote} />
    </>
  );
}
