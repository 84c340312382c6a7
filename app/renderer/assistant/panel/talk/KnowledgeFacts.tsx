/*
 * Draws the trade facts of an answer: a table of price ranges and a line of suppliers to contact.
 * Both lists default to empty, and an empty one leaves out its whole part. Supplier details that
 * are missing are dropped before joining, so a supplier with only a name and phone reads "name ·
 * phone".
 */
import type { AssistantReply } from "../../answers/assistantReply";
import { Slip } from "../../slips/Slip";

/**
 * The leading space parts the label from the item name, which stands directly before it in the
 * cell.
 */
const PRICE_SOURCES = { shop: " 本店价", reference: " 全国参考" };

/** What an answer about the trade brings: prices to go by, and whom to ask. */
export const KnowledgeFacts = ({ kbPrices = [], kbSuppliers = [] }: AssistantReply) => (
  <>
    {kbPrices.length > 0 && (
      <Slip>
        <table className="data lines">
          <thead>
            <tr>
              <th>参考价项目</th>
              <th className="num">区间</th>
            </tr>
          </thead>
          <tbody>
            {kbPrices.map(({ item, source, note, low, high, unit }, index) => (
              <tr key={index}>
                <td>
                  {item}
                  <small>
                    {PRICE_SOURCES[source]}
                    {note && ` ${note}`}
                  </small>
                </td>
                <td className="num">{`${low}~${high} ${unit}`}</td>
              </tr>
            ))}
          </tbody>
        </table>
      </Slip>
    )}
    {kbSuppliers.length > 0 && (
      <p className="muted">
        可联系：
        {kbSuppliers.map(({ name, contact, phone }) => [name, contact, phone].filter(Boolean).join(" · ")).join("；")}
      </p>
    )}
  </>
);
