/** Asks whether a draft may take the place of what is typed in order entry. */
export const replaceOrderQuestion = ({ customerName }: { customerName?: string }) => ({
  title: "开单页上还有一张没保存的单据",
  message: `带入这份草稿会换掉「记账开单」里正在填写的内容，${customerName ? "" : "只保留客户，其他"}没保存的会丢失。`,
  confirmText: "换成这份草稿",
});
