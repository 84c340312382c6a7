import { displayDateTime } from "../../../../core/basics/dates";
import { letterheadMetaLines, type SheetProps } from "../layoutModel";
import { LINE_TABLES } from "../lineTable";
import { customerText, orDash } from "../quoteTexts";
import {
  Contact,
  LetterheadName,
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
import "./mono.css";

/** 极简黑白 */
export function MonoQuoteLayout({ quote, settings, model }: SheetProps) {
  return (
    <>
      <div className="frame-box">
        <Title quote={quote} />
        <div className="q-grid">
          <p>
            报价时间：<b>{displayDateTime(quote.date)}</b>
          </p>
          <p>
            询价方：<b>{customerText(quote)}</b>
          </p>
          <p>
            单号：<b>{quote.code}</b>
          </p>
          <Contact quote={quote} />
        </div>
        <LineRows table={LINE_TABLES.mono} model={model} />
        <QuoteTotalsBlock quote={quote} />
        <ValidityNote quote={quote} />
        <section className="qp-issuer">
          <strong>
            <LetterheadName model={model} />
          </strong>
          <Lines
            texts={[
              ...letterheadMetaLines(model, settings),
              labelled("开户行：", model.issuerBank),
              `经办人：${orDash(quote.operatorName)}`,
            ]}
          />
        </section>
        {quote.address && <p className="qp-cust-meta">客户地址：{quote.address}</p>}
        <QuoteTermsBlock quote={quote} title="报价说明：" />
        <QuoteSignBlock model={model} />
      </div>
      <QuoteFootBlock model={model} quote={quote} />
    </>
  );
}
