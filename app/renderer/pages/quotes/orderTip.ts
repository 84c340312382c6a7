/** How a quote becomes an order: the assistant drafts it, and the user checks and saves it. */
export const ORDER_TIP = "客户确认后，在报价预览里对助手说“按这个报价开单”，明细和价格会带到开单页。";
