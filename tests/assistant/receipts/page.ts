// Bills and pictures of payments become cards in a real window, for the tests to look at.
import { analyzeReceiptFile } from "../../../app/renderer/assistant/tasks/receipts/analyzeReceipt";
import type { ReceiptKind } from "../../../app/renderer/assistant/tasks/receipts/receiptKind";
import { buildAccount } from "../../../app/renderer/core/accounts";
import { order } from "../../../app/renderer/core/records/samples/order";

const accounts = [
  buildAccount("现金抽屉", "cash", 1, "", "drawer"),
  buildAccount("微信零钱", "wechat", 2, "", "wechat"),
  buildAccount("支付宝", "alipay", 3, "", "alipay"),
  buildAccount("对公账户", "bank", 4, "", "bank"),
];
const debt = (id: string, customerName: string, unpaidAmount: number) =>
  order({ id, customerName, totalAmount: unpaidAmount, unpaidAmount });
const orders = [
  debt("school", "启明小学", 2360),
  debt("institute", "滨江设计院", 9000),
  debt("noodles", "老王面馆", 1480),
];

async function analyze(base64: string, kind: ReceiptKind) {
  const bytes = Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0));
  const file = new File([bytes], "截图.png", { type: "image/png" });
  return analyzeReceiptFile(file, { kind, accounts, orders, suppliers: [] });
}

declare global {
  interface Window {
    analyze: typeof analyze;
  }
}
window.analyze = analyze;
