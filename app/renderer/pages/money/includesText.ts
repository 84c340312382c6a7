/** Whether one of the texts holds what is searched for; capital letters do not count. */
export function includesText(texts: readonly (string | undefined)[], search: string): boolean {
  const wanted = search.toLowerCase();
  return texts.some((text) => text?.toLowerCase().includes(wanted));
}
