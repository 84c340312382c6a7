import type { ShopCall } from "./backend";
import { fieldsOf } from "./input";

// Plans for the wishes that the program's own rules do not read.

const RATE = /^(?:把|将)?(\S+?)(?:的折扣)?改成\s*([\d.]+|[一二三四五六七八九]{1,2})\s*折/;

/** "晨光改成九五折" becomes a change of this customer; anything else has no plan. */
export function planWrites({ body }: ShopCall) {
  const [, target, rate] = String(fieldsOf(body).question ?? "").match(RATE) ?? [];
  if (!target) return { plan: null, missing: [] };
  return {
    plan: { title: "", steps: [{ tool: "customer.update", args: { target, discountRate: `${rate}折` } }] },
    missing: [],
  };
}

/** Opens the page whose title the question holds. */
export function planPages({ body }: ShopCall) {
  const question = String(fieldsOf(body).question ?? "");
  const lines = String(fieldsOf(body).actions ?? "").matchAll(/^- (\w+)：(\S+)$/gm);
  const page = [...lines].find(([, , title = ""]) => question.includes(title))?.[1];
  return { plan: { title: "", steps: page ? [{ type: "navigate", page }] : [] } };
}
