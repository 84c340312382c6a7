// The drafts that a page has taken or that the user has given up: nothing of them is lost with the conversation. A draft
// that is changed afterwards is another one.

const settled = new WeakSet<object>();

export const settleDraft = (draft: object) => void settled.add(draft);

export const isDraftSettled = (draft: object) => settled.has(draft);
