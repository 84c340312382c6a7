/** What a label calls its field, without the remark behind it: "删除理由（必填）". */
const nameOf = (field: Element) => (field.querySelector("label")?.textContent ?? "").replace(/（.*/, "").trim();

const controlOf = (field: Element) =>
  field.querySelector<HTMLInputElement>(":is(input, select, textarea):not(:disabled, [readonly])");

/** Puts the cursor into the field of the open dialog that a refusal speaks of, into an empty one before others. */
export function goToNamedField(refusal: string): void {
  const dialog = [...document.querySelectorAll(".modal-panel")].at(-1);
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
}
