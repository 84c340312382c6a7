import { displayDateTime } from "../../../../core/basics/dates";
import { trimmed } from "../../../../core/basics/texts";
import { letterheadMetaLines, type SheetProps } from "../layoutModel";
import { LINE_TABLES } from "../lineTable";
import { customerText, orDash, quoteValidityText } from "../quoteTexts";
import {
  Facts,
  LetterheadName,
  Lines,
  labelled,
  QuoteFootBlock,
  QuoteSignBlock,
  ShopName,
  Title,
  TotalRows,
} from "./blocks";
import "./classic.css";
import { LineRows } from "./LineRows";

/** 经典绿 */
export function ClassicQuoteLayout({ quote, settings, model }: SheetProps) {
  const { partyPhone, partyAddress, issuerBank } = model;
  return (
    <>
      <header className="q-head">
        <div>
          <span className="kicker">QUOTATION · 报价单</span>
          <p className="q-name">
            <LetterheadName model={model} />
          </p>
          <div className="q-meta">
            {letterheadMetaLines(model, settings).map((line) => (
              <span key={line}>{line}</span>
            ))}
          </div>
        </div>
        <Facts
          className="q-facts"
          facts={[
            ["报价单号", quote.code],
            ["报价日期", displayDateTime(quote.date)],
          ]}
        />
      </header>
      <Title quote={quote} />
      <div className="parties">
        <div>
          <small>报价方</small>
          <strong>
            <ShopName model={model} />
          </strong>
          <Lines
            texts={[
              `经办人：${orDash(quote.operatorName)}`,
              labelled("联系电话：", partyPhone),
              labelled("地址：", partyAddress),
              labelled("开户行及账号：", issuerBank),
            ]}
          />
        </div>
        <div>
          <small>致</small>
          <strong>{customerText(quote)}</strong>
          <Lines
            texts={[
              labelled("联系人：", quote.contact),
              labelled("联系电话：", quote.phone),
              labelled("地址：", quote.address),
            ]}
          />
        </div>
      </div>
      <h2 className="quote-section">报价明细</h2>
      <LineRows table={LINE_TABLES.classic} model={model} />
      <section className="quote-total-wrap totals">
        <TotalRows quote={quote} />
      </section>
      <p className="quote-validity">
        <span>{quoteValidityText(quote)}</span>
      </p>
      {trimmed(quote.terms) !== "" && (
        <>
          <h2 className="quote-section">报价说明与保密约定</h2>
          <p className="quote-terms">{quote.terms}</p>
        </>
      )}
      <QuoteSignBlock model={model} mark="quote" />
      <QuoteFootBlock model={model} quote={quote} mark="quote" />
    </>
  );
}
