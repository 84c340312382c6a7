/** Puts the cursor behind what is typed, once it is drawn. */
export function focusInput(): void {
  requestAnimationFrame(() => {
    const input = document.querySelector<HTMLTextAreaElement>(".assistant .compose textarea");
    input?.focus();
    input?.setSelectionRange(input.value.length, input.value.length);
  });
}
