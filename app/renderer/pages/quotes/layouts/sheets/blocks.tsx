import { Fragment, type ReactNode } from "react";
import { chineseCapitalAmount } from "../../../../core/basics/numbers";
import { trimmed } from "../../../../core/basics/texts";
import { titleForCustomer } from "../../../../core/quoteLines";
import type { Quote } from "../../../../core/records/quote";
import { letterheadMetaLines, type QuoteLayoutModel, type SheetProps } from "../layoutModel";
import { orDash, quoteTotalRows, quoteValidityText } from "../quoteTexts";
import "./sheet.css";

// The blocks that the sheets are made of. Their classes are also the places where the PDF export may begin a page.

/** From how many characters on a title needs smaller type, the longest first. */
const TITLE_SIZES = [
  [17, "long"],
  [14, "full"],
] as const;

export function Title({ quote }: { quote: Quote }) {
  const title = titleForCustomer(quote);
  return (
    <h1 className={TITLE_SIZES.find(([length]) => title.length >= length)?.[1]}>
      <span>{title}</span>
    </h1>
  );
}

/** How to reach the customer's person. A number stays with its label. */
export const Contact = ({ quote: { contact, phone } }: { quote: Quote }) => (
  <p>
    联系人：<b>{orDash(contact)}</b>
    {"\u3000"}
    <span className="whole">
      电话：<b>{orDash(phone)}</b>
    </span>
  </p>
);

export const ShopName = ({ model: { storeName } }: { model: QuoteLayoutModel }) => (
  <span className="q-shop">{storeName}</span>
);

/** Who quotes, with the shop's mark where there is one. */
export const LetterheadName = ({ model }: { model: QuoteLayoutModel }) => (
  <>
    {model.logoUrl && <img className="q-logo" src={model.logoUrl} alt="" />}
    <ShopName model={model} />
  </>
);

interface LetterheadProps extends Pick<SheetProps, "model" | "settings"> {
  /** Under the address. */
  bank?: string;
}

/** Who quotes, and how to reach them. */
export const Letterhead = ({ model, settings, bank = "" }: LetterheadProps) => (
  <div>
    <p className="q-name">
      <LetterheadName model={model} />
    </p>
    <div className="q-meta">
      <Lines texts={[...letterheadMetaLines(model, settings), bank]} />
    </div>
  </div>
);

/** The letterhead with the quote's title at its side. */
export const TitledHead = ({ quote, model, settings, subtitle }: SheetProps & { subtitle: string }) => (
  <header className="q-head">
    <Letterhead model={model} settings={settings} />
    <div className="q-title">
      <Title quote={quote} />
      <p>{subtitle}</p>
    </div>
  </header>
);

/** A label with its text; nothing without one. */
export const labelled = (label: string, text: string | null | undefined) => (trimmed(text) ? label + text : "");

/** One paragraph for each text that there is. */
export const Lines = ({ texts }: { texts: readonly string[] }) =>
  texts.filter(Boolean).map((text, index) => <p key={index}>{text}</p>);

export type Fact = readonly [label: string, value: ReactNode];

/** Facts beside one another. No table: the export takes the first one for the quote's lines. */
export const Facts = ({ className, facts }: { className: string; facts: readonly Fact[] }) => (
  <dl className={className}>
    {facts.map(([label, value]) => (
      <div key={label}>
        <dt>{label}</dt>
        <dd>{value}</dd>
      </div>
    ))}
  </dl>
);

/** How the total comes about, and the total in figures and words. */
export function TotalRows({ quote }: { quote: Quote }) {
  const { steps, total } = quoteTotalRows(quote);
  return (
    <>
      <dl>
        {[...steps, total].map((row) => (
          <div key={row.label} className={row === total ? "grand" : undefined}>
            <dt>{row.label}</dt>
            <dd>{row.amount}</dd>
          </div>
        ))}
      </dl>
      <p>大写：{chineseCapitalAmount(quote.totalAmount)}</p>
    </>
  );
}

export const QuoteTotalsBlock = ({ quote, banded }: { quote: Quote; banded?: boolean }) => (
  <section className={banded ? "qp-totals totals banded" : "qp-totals totals"}>
    <TotalRows quote={quote} />
  </section>
);

export const QuoteTermsBlock = ({ quote: { terms }, title }: { quote: Quote; title: string }) =>
  trimmed(terms) !== "" && (
    <section className="qp-terms">
      <h3 className="q-terms-title">{title}</h3>
      <p className="q-terms">{terms}</p>
    </section>
  );

export const ValidityNote = ({ quote }: { quote: Quote }) => <p className="q-note">{quoteValidityText(quote)}</p>;

/** Who quotes, under the lines; an empty place for a shop that has not said who it is. */
export function Party({ model, label }: { model: QuoteLayoutModel; label: string }) {
  const lines = partyLines(model);
  const isKnown = [model.storeName, ...lines].some(Boolean);
  return (
    <div className="q-party">
      {isKnown && <small>{label}</small>}
      <strong>{model.storeName}</strong>
      <Lines texts={lines} />
    </div>
  );
}

export const partyLines = ({ partyAddress, partyPhone, issuerBank }: QuoteLayoutModel) => [
  labelled("地址：", partyAddress),
  labelled("电话：", partyPhone),
  labelled("开户行：", issuerBank),
];

interface EndProps {
  model: QuoteLayoutModel;
  /** What the markers of the layout begin with. */
  mark?: "q" | "quote";
}

export const QuoteSignBlock = ({ model, mark = "q" }: EndProps) => (
  <section className={`${mark}-sign`}>
    <p>客户确认（签字 / 盖章）</p>
    <p>
      报价方（签字 / 盖章）：
      <ShopName model={model} />
    </p>
  </section>
);

/** The export draws it under every page, with that page's number. */
export const QuoteFootBlock = ({ model, quote, mark = "q" }: EndProps & { quote: Quote }) => (
  <footer className={`${mark}-foot`}>
    <p>
      <span>{[model.storeName, model.partyPhone].filter(Boolean).join(" · ")}</span>
      <span>
        制单人：{orDash(quote.operatorName)}
        <span className="of-several"> · {quote.code}</span>
        <span className="page-of">
          {" · "}
          <span className={`${mark}-page-no`}>第 1 页 / 共 1 页</span>
        </span>
      </span>
    </p>
  </footer>
);

/** Label and value, one after the other in a grid. */
export const LabelRows = ({ className, facts }: { className: string; facts: readonly Fact[] }) => (
  <dl className={className}>
    {facts.map(([label, value]) => (
      <Fragment key={label}>
        <dt>{label}</dt>
        <dd>{value}</dd>
      </Fragment>
    ))}
  </dl>
);
