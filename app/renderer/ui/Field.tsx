import { Children, type CSSProperties, type ReactNode, useId } from "react";
import { bindFieldControl } from "./bindFieldControl";

export interface FieldProps {
  label: string;
  children: ReactNode;
  hint?: string;
  error?: string;
  /** What deserves another look, though it can be saved so. */
  doubt?: string;
  /** The hint stands in the line of the label and moves nothing. In a dialog, where it may be too long for that, above the control. */
  tight?: boolean;
  /** The field's width in an `editor`: `w1`, `w3`, `w4` or `whole`. */
  className?: string;
  style?: CSSProperties;
}

/** A form line: label, control, hint and error, tied together for screen readers. */
export function Field({ label, children, hint, error, doubt, tight, className, style }: FieldProps) {
  const id = useId();
  const hintId = hint ? `hint-${id}` : "";
  const errorId = error || doubt ? `error-${id}` : "";
  const bound = bindFieldControl(children, {
    control: `field-${id}`,
    describedBy: [hintId, errorId].filter(Boolean).join(" "),
    invalid: Boolean(error),
  });
  // Places that are empty for now count too: a suggestion that appears must not rebuild the input being typed in.
  const alone = Children.count(children) === 1 && bound.controlId !== undefined;

  return (
    <div className={["field", tight && "tight", className].filter(Boolean).join(" ")} style={style}>
      <label htmlFor={bound.controlId}>{label}</label>
      {alone ? (
        bound.children
      ) : (
        <div role="group" aria-label={label}>
          {bound.children}
        </div>
      )}
      {hint && (
        <small className="field-hint" id={hintId} title={tight ? hint : undefined}>
          {hint}
        </small>
      )}
      {(error || doubt) && (
        <small className={error ? "field-error" : "field-doubt"} id={errorId} role="alert">
          {error || doubt}
        </small>
      )}
    </div>
  );
}
