const controlOf = (field: Element) =>
  field.querySelector<HTMLInputElement>(":is(input, select, textarea):not(:disabled, [readonly])");

/** What a label calls its field, without the remark behind it: "删除理由（必填）". Some have their name for the ear alone. */
const nameOf = (field: Element) =>
  (field.querySelector("label")?.textContent ?? controlOf(field)?.getAttribute("aria-label") ?? "")
    .replace(/（.*/, "")
    .trim();

const openDialog = () => [...document.querySelectorAll(".modal-panel")].at(-1);

/** Puts the cursor into the field of the open dialog that a refusal speaks of, into an empty one before others. */
export function goToNamedField(refusal: string): Element | undefined {
  const dialog = openDialog();
  // "请填写登录账号与姓名" speaks of two fields, the second by a part of its name.
  const named = refusal.split(/[，；（]|与|或/).map((part) => part.replace(/^.*填写(完整的)?/, ""));
  const controls = [...(dialog?.querySelectorAll(".field") ?? [])]
    .filter((field) => {
      const name = nameOf(field);
      return name !== "" && named.some((part) => part.includes(name) || (part.length > 1 && name.includes(part)));
    })
    .flatMap((field) => controlOf(field) ?? []);
  const target = controls.find(({ value }) => value.trim() === "") ?? controls[0];
  target?.focus();
  if (target instanceof HTMLInputElement) target.select();
  return target;
}

/** Also writes the refusal at that field, else beside the dialog's buttons, until something else is entered. */
export function showRefusal(refusal: string): void {
  for (const earlier of document.querySelectorAll<HTMLElement>("[data-refusal]")) delete earlier.dataset.refusal;
  const field = goToNamedField(refusal)?.closest<HTMLElement>(".field");
  const dialog = openDialog();
  const place = field ?? dialog?.querySelector<HTMLElement>(".modal-foot");
  if (!place) return;
  place.dataset.refusal = refusal;
  const clear = () => delete place.dataset.refusal;
  (field ?? dialog)?.addEventListener("input", clear, { once: true });
  // What no field is named for may be settled by a button.
  if (!field) dialog?.addEventListener("click", clear, { once: true });
}
