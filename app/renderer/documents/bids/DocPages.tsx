/*
 * Draws each page of a bidding document as an article and each of its blocks as the element its
 * type asks for. Lengths go into the styles in mm and text sizes in points, so the sheets have the
 * measures of paper. Pictures and numbers in table cells first pass through the fitting helpers,
 * which make smaller what would not fit. No state is held and the output follows from the pages
 * alone, so places in the lists serve as keys.
 */
import type { BidDocBlock, BidDocPage, BidSignSide } from "./bidDoc";
import { cellTextSize, fitOnSheet } from "./blocks";
import "../paper.css";
import "./docPages.css";

// Bidding documents as sheets of A4. The PDF export finds each sheet by its class.

export default function DocPages({ pages }: { pages: readonly BidDocPage[] }) {
  return pages.map(({ role, blocks }, index) => (
    <article key={index} className="paper bid-paper" data-role={role}>
      {blocks.map((block, place) => (
        <Block key={place} block={block} />
      ))}
    </article>
  ));
}

function Block({ block }: { block: BidDocBlock }) {
  switch (block.type) {
    case "title":
      return (
        <header>
          <h1>{block.text}</h1>
          {block.sub && <p>{block.sub}</p>}
        </header>
      );
    case "heading":
      return <h2>{block.text}</h2>;
    case "paragraph": {
      // The 1 mm applies only where the block gives no space at all; an explicit 0 stays 0.
      const { runs, size, align, spaceAfterMm = 1 } = block;
      return (
        <p className="doc-text" style={{ textAlign: align, marginBottom: `${spaceAfterMm}mm`, fontSize: points(size) }}>
          {runs.map(({ text, bold, size, color }, index) => (
            <span key={index} style={{ fontSize: points(size), fontWeight: bold ? 700 : undefined, color }}>
              {text}
            </span>
          ))}
        </p>
      );
    }
    case "kv":
      return (
        <table className="doc-facts">
          <tbody>
            {block.rows.map(({ label, value }, index) => (
              <tr key={index}>
                <th>{label}</th>
                <td>{value}</td>
              </tr>
            ))}
          </tbody>
        </table>
      );
    case "table":
      return <Table block={block} />;
    case "image": {
      // A picture of 80 × 240 mm is drawn about 59 × 178 mm; one of 180 × 60 mm keeps its size.
      const { widthMm, heightMm } = fitOnSheet(block);
      return (
        <figure>
          <img
            src={block.dataUrl}
            alt={block.caption || "证照"}
            style={{ width: `${widthMm}mm`, height: `${heightMm}mm` }}
          />
          {block.caption && <figcaption>{block.caption}</figcaption>}
        </figure>
      );
    }
    case "sign":
      return (
        <section className="doc-sign">
          <SignSide side={block.left} />
          <SignSide side={block.right} />
        </section>
      );
    case "spacer":
      return <div style={{ height: `${block.mm}mm` }} />;
    // A block of a type not listed above draws nothing, and the rest of its sheet still appears.
    default:
      return null;
  }
}

/** Without a size of its own a text has that of what it stands in. */
const points = (size: number | undefined) => size && `${size}pt`;

/** As the style sheet has them: points, and the mm at both sides of a cell's text. */
const [CELL_SIZE, CELL_SIDES_MM] = [9.5, 4.2];

/**
 * Gives a size only to a number that has to shrink; undefined leaves the cell to the style sheet.
 * In a column of 21.2 mm the text has 17 mm, where "￥2345678.90" gets 6.5pt. The empty default
 * covers a row with fewer cells than columns.
 */
function cellSize(text = "", widthMm: number) {
  const size = cellTextSize(text, widthMm - CELL_SIDES_MM, CELL_SIZE);
  return size < CELL_SIZE ? points(size) : undefined;
}

/**
 * The columns decide what is drawn: a short row gets empty cells at its end, and cells beyond the
 * last column are dropped. The footer's parts share one cell across the whole width, parted by
 * no-break spaces because ordinary ones would collapse into one.
 */
function Table({ block: { columns, rows, footer } }: { block: Extract<BidDocBlock, { type: "table" }> }) {
  return (
    <table className="doc-table">
      <colgroup>
        {columns.map(({ widthMm }, index) => (
          <col key={index} style={{ width: `${widthMm}mm` }} />
        ))}
      </colgroup>
      <thead>
        <tr>
          {columns.map(({ label, align }, index) => (
            <th key={index} style={{ textAlign: align }}>
              {label}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map((cells, row) => (
          <tr key={row}>
            {columns.map(({ align, widthMm }, index) => (
              <td key={index} style={{ textAlign: align, fontSize: cellSize(cells[index], widthMm) }}>
                {cells[index]}
              </td>
            ))}
          </tr>
        ))}
      </tbody>
      {footer && footer.length > 0 && (
        <tfoot>
          <tr>
            <td colSpan={columns.length}>{footer.join("\u00a0\u00a0\u00a0")}</td>
          </tr>
        </tfoot>
      )}
    </table>
  );
}

/** An empty line keeps its height: somebody signs on it. */
const SignSide = ({ side: { title, lines } }: { side: BidSignSide }) => (
  <div>
    <strong>{title}</strong>
    {lines.map((line, index) => (
      <p key={index}>{line || "\u3000"}</p>
    ))}
  </div>
);
