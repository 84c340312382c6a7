import { displayDateTime } from "../../../../core/basics/dates";
import { trimmed } from "../../../../core/basics/texts";
import { letterheadMetaLines, type SheetProps } from "../layoutModel";
import { LINE_TABLES } from "../lineTable";
import { customerText, orDash } from "../quoteTexts";
import {
  Facts,
  LetterheadName,
  Lines,
  labelled,
  partyLines,
  QuoteFootBlock,
  QuoteSignBlock,
  QuoteTotalsBlock,
  Title,
} from "./blocks";
import { LineRows } from "./LineRows";
import "./slate.css";

/** 简洁黑头 */
export function SlateQuoteLayout({ quote, settings, model }: SheetProps) {
  const { storeName, issuerMeta } = model;
  const hasLetterhead = letterheadMetaLines(model, settings).length > 0;
  return (
    <>
      <div className="frame-box">
        <Title quote={quote} />
        <Facts
          className="q-form"
          facts={[
            ["客户名称：", customerText(quote)],
            ["客户地址：", orDash(quote.address)],
            ["联系人：", orDash(quote.contact)],
            ["手机：", orDash(quote.phone)],
            ["报价单号：", quote.code],
            ["报价日期：", displayDateTime(quote.date)],
            ["报价方：", storeName],
            ["经办人：", orDash(quote.operatorName)],
          ]}
        />
        <LineRows table={LINE_TABLES.slate} model={model} />
        <QuoteTotalsBlock quote={quote} />
        {trimmed(quote.terms) !== "" && (
          <section className="qp-remark">
            <strong>备注</strong>
            <p>{quote.terms}</p>
          </section>
        )}
        <section className="qp-bottom-info">
          <div>
            <strong>
              <LetterheadName model={model} />
            </strong>
            <Lines texts={[...partyLines(model), issuerMeta.length > 0 ? "" : labelled("微信：", settings.wechat)]} />
          </div>
          <div>
            <Lines
              texts={[
                `联系人：${orDash(quote.operatorName)}`,
                labelled("有效期至：", quote.validUntil),
                hasLetterhead ? `报价时间：${displayDateTime(quote.date)}` : "",
              ]}
            />
          </div>
        </section>
        <QuoteSignBlock model={model} />
      </div>
      <QuoteFootBlock model={model} quote={quote} />
    </>
  );
}
