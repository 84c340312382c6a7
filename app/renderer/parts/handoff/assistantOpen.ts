/** Any part of the program asks for the assistant through this event, loaded or not. */
export const ASSISTANT_OPEN_EVENT = "velmora:assistant-open";

export function openAssistant(): void {
  if (typeof window !== "undefined") window.dispatchEvent(new Event(ASSISTANT_OPEN_EVENT));
}

/** Calls the handler whenever somebody asks for the assistant; the result ends that. */
export function onAssistantOpen(handler: () => void): () => void {
  const listener = () => handler();
  window.addEventListener(ASSISTANT_OPEN_EVENT, listener);
  return () => window.removeEventListener(ASSISTANT_OPEN_EVENT, listener);
}
