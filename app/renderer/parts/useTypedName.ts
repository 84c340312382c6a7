import { useRef } from "react";

/**
 * Changes a form with every key of a customer's name. A name in the making passes through other customers: each key works on
 * the form as it was before the first one, so that a letter typed by mistake costs neither discount nor prepaid money.
 */
export function useTypedName<Form>(form: Form, change: (next: (form: Form) => Form) => void) {
  const typing = useRef({ before: form, after: form });
  return (enter: (before: Form) => Form) => {
    const before = form === typing.current.after ? typing.current.before : form;
    const after = enter(before);
    typing.current = { before, after };
    change(() => after);
  };
}
