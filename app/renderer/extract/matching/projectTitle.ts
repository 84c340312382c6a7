// What an order is called when a file, and not a person, names it.

const DOCUMENT_WORD =
  /^(?:报价单|报价|订单|送货单|销售单|施工单|发货单|发票|收据|合同|明细|清单|单据|扫描件|微信聊天|聊天记录|截图|图片)$/;
const ONLY_DIGITS = /^[\d\s._-]+$/;
const MACHINE_NAME = /^(?:微信图片|微信截图|截图|screenshot|img_|dsc|image|扫描|新建|未命名|qq图片|snipaste)/i;
const FILE_COUNT = /^\d+ 个文件$/;

const hasNameLength = (text: string) => text.length >= 2 && text.length <= 80 && !ONLY_DIGITS.test(text);

const isUsableTitle = (title: string) => hasNameLength(title) && !DOCUMENT_WORD.test(title);
const isUsableFileName = (name: string) => hasNameLength(name) && !MACHINE_NAME.test(name) && !FILE_COUNT.test(name);

/** The first of the titles and the file's name that says what the job is; empty for none. */
export function pickProjectName(titles: readonly (string | undefined)[], fileName = ""): string {
  const title = titles.map((each) => each?.trim() ?? "").find(isUsableTitle);
  if (title) return title;
  const name = fileName.replace(/\.[a-z\d]{1,6}$/i, "").trim();
  return isUsableFileName(name) ? name : "";
}
