/**
 * Held down, Enter acts once. Else it would run through a record to the button that saves it, press that as well, and go on in
 * whatever comes after it. A text of several lines takes as many as the key gives.
 */
export function pressEnterOnce(): void {
  const stopRepeating = (event: KeyboardEvent) => {
    if (event.key !== "Enter" || !event.repeat || event.isComposing) return;
    if (event.target instanceof HTMLTextAreaElement) return;
    event.preventDefault();
    event.stopPropagation();
  };
  window.addEventListener("keydown", stopRepeating, { capture: true });
}
