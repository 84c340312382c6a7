import { displayDateTime } from "../../../../core/basics/dates";
import { formatMoney } from "../../../../core/basics/numbers";
import type { SheetProps } from "../layoutModel";
import { LINE_TABLES } from "../lineTable";
import { customerText, endText, orDash } from "../quoteTexts";
import {
  Facts,
  Lines,
  labelled,
  Party,
  QuoteFootBlock,
  QuoteSignBlock,
  QuoteTermsBlock,
  QuoteTotalsBlock,
  TitledHead,
  ValidityNote,
} from "./blocks";
import { LineRows } from "./LineRows";
import "./magenta.css";

/** 商务紫红 */
export function MagentaQuoteLayout({ quote, settings, model }: SheetProps) {
  return (
    <>
      <TitledHead quote={quote} settings={settings} model={model} subtitle="QUOTATION" />
      <Facts
        className="q-pairs"
        facts={[
          ["报价单号", quote.code],
          ["客户", customerText(quote)],
          ["联系人", [orDash(quote.contact), quote.phone].filter(Boolean).join(" · ")],
        ]}
      />
      <section className="balance">
        <div>
          <small>金额总计</small>
          <strong>RMB {formatMoney(quote.totalAmount)}</strong>
        </div>
        <div>
          <Lines texts={[labelled("地址：", quote.address), `经办人：${orDash(quote.operatorName)}`]} />
        </div>
      </section>
      <Facts
        className="q-band"
        facts={[
          ["报价单号", quote.code],
          ["销售员", orDash(quote.operatorName)],
          ["报价日期", displayDateTime(quote.date)],
          ["报价有效期至", endText(quote)],
        ]}
      />
      <LineRows table={LINE_TABLES.magenta} model={model} />
      <div className="q-bottom">
        <Party model={model} label="报价方信息" />
        <QuoteTotalsBlock quote={quote} banded />
        <QuoteTermsBlock quote={quote} title="客户需求与说明" />
        <ValidityNote quote={quote} />
      </div>
      <QuoteSignBlock model={model} />
      <QuoteFootBlock model={model} quote={quote} />
    </>
  );
}
