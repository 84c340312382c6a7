/** Asks whether a draft may take the place of what is typed in order entry. */
export const replaceOrderQuestion = ({ customerName }: { customerName?: string }) => ({
  title: "开单页上还有一张没保存的单据",
  message: `带入这份草稿会换掉「记账开单」里正在填写的内容，没保存的会丢失。${customerName ? "" : "草稿里没有客户，带入后请核对「客户单位」。"}`,
  confirmText: "换成这份草稿",
});
