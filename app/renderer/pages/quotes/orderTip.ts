/** How a quote becomes an order: the assistant drafts it, and the user checks and saves it. */
const SAY_SO = "对助手说“按这个报价开单”，明细和价格会带到开单页。";

export const ORDER_TIP = `客户确认后，在报价预览里${SAY_SO}`;
/** In the preview itself. */
export const ORDER_NOW = `客户已确认：${SAY_SO}`;
