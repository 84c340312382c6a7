/*
 * Edits the project name, the due time and the customer, and marks values that were read with
 * little confidence. Each edit is a step sent through `change`; the customer goes through
 * nameCustomer, whether typed or picked from the candidates. Doubt is worked out afresh on each
 * render from what was read and what now stands in the field, so it fades as soon as the user
 * changes the value.
 */
import { DateField } from "../../ui/DateField";
import { Field } from "../../ui/Field";
import { TextField } from "../../ui/TextField";
import { REVIEW_CONFIDENCE_MIN } from "../limits";
import { nameCustomer } from "../review/reviewCustomer";
import type { Reviewing } from "./useReview";

/**
 * Spread into a field when it is in doubt; spreading false adds nothing, so the same expression
 * covers both cases.
 */
const DOUBTED = { className: "doubt", hint: "请核对" };

/** What the order is called, whose it is and when it is due. */
export function ReviewFields({ reviewing, isDetailed }: { reviewing: Reviewing; isDetailed: boolean }) {
  const { input, state, check, change } = reviewing;
  const { archive, draft, extract } = input.result.mapped;
  // Candidates appear in the short view just when the match is ambiguous; the detailed view shows
  // them whenever there are some.
  const { status, candidates } = archive.customer;
  const isCustomerOpen = check.review.blocks.some(({ code }) => code === "customer_ambiguous");
  // A value that the user has changed is no longer a guess.
  const isGuess = (confidence: number, read: string, now: string) =>
    confidence < REVIEW_CONFIDENCE_MIN && now !== "" && now === read.trim();
  const readName = draft.customerName || extract.customer.name;
  // isGuess trims the read value but not the current one, so the typed text is trimmed here.
  // Otherwise a trailing space would pass for a correction.
  const isNameGuessed = isGuess(extract.customer.confidence, readName, state.customerText.trim());
  // A customer that the review blocks as ambiguous stays in doubt even after customerChecked is
  // set; a mere low-confidence name does not.
  const isCustomerDoubted = isCustomerOpen || (isNameGuessed && !state.customerChecked);
  // The state keeps a "T" between day and time, while the field shows a space. The field's
  // onChange puts the "T" back, and the comparison with the read value below uses the form with
  // the space.
  const delivery = state.delivery.replace("T", " ");
  const isDeliveryDoubted = isGuess(extract.order.confidence, draft.deliveryAt, delivery);
  /** Two customers of one name. */
  const tellApart = (id: string) => {
    // Takes the first detail that is not empty, in the order phone, contact, address, code. An id
    // that is not among the customers yields an empty object and so ends at the fallback text.
    // Used just where two candidates share a name.
    const { phone, contact, address, code } = input.customers.find((customer) => customer.id === id) ?? {};
    return phone || contact || address || code || "没有电话";
  };
  // Typing passes no id, picking a candidate passes its id too; the name alone could not tell two
  // customers of one name apart.
  const nameIt = (name: string, id?: string) => change((current) => nameCustomer(input, current, name, id));

  return (
    <>
      <div className="cells fields">
        <TextField
          label="项目名称"
          placeholder="AI 会先填文件名或单据标题；带入后仍可改"
          value={state.projectName}
          onChange={(text) => change((current) => ({ ...current, projectName: text }))}
        />
        <DateField
          label="交期"
          {...(isDeliveryDoubted && DOUBTED)}
          withTime
          optional
          value={delivery}
          onChange={(text) => change((current) => ({ ...current, delivery: text.replace(" ", "T") }))}
        />
        <Field
          label="客户单位（不填按「散客」开单）"
          className={isCustomerDoubted ? "whole doubt" : "whole"}
          hint={isCustomerDoubted ? DOUBTED.hint : undefined}
        >
          <input
            className="input"
            placeholder="识别不到客户时请手工填写"
            value={state.customerText}
            aria-invalid={isCustomerDoubted || undefined}
            onChange={(event) => nameIt(event.target.value)}
          />
        </Field>
      </div>
      {candidates.length > 0 && (isDetailed || status === "ambiguous") && (
        <div className="row muted">
          档案候选：
          <div className="choices">
            {candidates.map(({ customerId, name, reason }) => (
              <button
                key={customerId}
                type="button"
                title={reason}
                className={customerId === state.customerId ? "choice active" : "choice"}
                aria-pressed={customerId === state.customerId}
                onClick={() => nameIt(name, customerId)}
              >
                {candidates.filter((other) => other.name === name).length > 1
                  ? `${name}（${tellApart(customerId)}）`
                  : name}
              </button>
            ))}
          </div>
        </div>
      )}
    </>
  );
}
