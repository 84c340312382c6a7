import type { ReactNode } from "react";
import { displayDateTime } from "../../../../core/basics/dates";
import { trimmed } from "../../../../core/basics/texts";
import { letterheadMetaLines, type SheetProps } from "../layoutModel";
import { LINE_TABLES } from "../lineTable";
import { customerText, endText, orDash, pricesCaption, quoteValidityText } from "../quoteTexts";
import {
  LabelRows,
  LetterheadName,
  Lines,
  labelled,
  QuoteFootBlock,
  QuoteSignBlock,
  QuoteTotalsBlock,
  ShopName,
  Title,
} from "./blocks";
import "./inquiry.css";
import { LineRows } from "./LineRows";

const TABLE = LINE_TABLES.inquiry;

const Caption = ({ quote }: Pick<SheetProps, "quote">) => (
  <tr className="caption">
    <th colSpan={TABLE.columns.length}>{pricesCaption(quote)}</th>
  </tr>
);

/** 标准询价 */
export function InquiryQuoteLayout({ quote, settings, model }: SheetProps) {
  return (
    <>
      <Title quote={quote} />
      <LabelRows
        className="q-rows"
        facts={[
          ["报价方：", <ShopName key="name" model={model} />],
          ["报价单号：", quote.code],
          ["询价单位：", customerText(quote)],
          ["询价人：", orDash(quote.contact)],
          ["联系方式：", orDash(quote.phone)],
          ["客户地址：", orDash(quote.address)],
          ["报价日期：", displayDateTime(quote.date)],
          ["有效期至：", endText(quote)],
        ]}
      />
      <LineRows table={TABLE} model={model} caption={<Caption quote={quote} />} />
      <QuoteTotalsBlock quote={quote} />
      <table className="segments">
        <colgroup>
          <col style={{ width: "22mm" }} />
          <col />
        </colgroup>
        <tbody>
          <Segment label="报价方">
            <p>
              <LetterheadName model={model} />
            </p>
            <Lines
              texts={[
                ...letterheadMetaLines(model, settings),
                labelled("开户行及账号：", model.issuerBank),
                `经办人：${orDash(quote.operatorName)}`,
              ]}
            />
          </Segment>
          <Segment label="报价期限">{quoteValidityText(quote)}</Segment>
          {trimmed(quote.terms) !== "" && (
            <Segment label="报价说明">
              <div className="pre">{quote.terms}</div>
            </Segment>
          )}
        </tbody>
      </table>
      <QuoteSignBlock model={model} />
      <QuoteFootBlock model={model} quote={quote} />
    </>
  );
}

const Segment = ({ label, children }: { label: string; children: ReactNode }) => (
  <tr>
    <th>{label}</th>
    <td>{children}</td>
  </tr>
);
