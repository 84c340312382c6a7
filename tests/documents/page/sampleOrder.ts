import type { Order, OrderItem } from "../../../app/renderer/core/records/order";

const NAMES = ["A4 黑白复印", "写真喷绘", "工程蓝图", "名片", "胶装"];
const LONG_NAME = "户外高精度写真喷绘（含设计、覆膜、裁切与现场安装）";

/** An order with that many lines; `long` fills every field with as much as people type. */
export function sampleOrder(lines: number, long = false): Order {
  const items = Array.from({ length: lines }, (_, index): OrderItem => {
    const price = 0.35 + index;
    return {
      productId: "",
      name: long && index % 2 === 0 ? LONG_NAME : (NAMES[index % NAMES.length] ?? ""),
      category: "数码快印",
      unit: "张",
      spec: index % 3 === 0 ? "70g 双胶纸，双面" : "",
      copies: 2,
      qtyPerCopy: 12.5,
      qtyExpr: index % 2 === 0 ? "2.5*5" : undefined,
      qty: 25,
      price,
      cost: 0,
      amount: price * 25,
      perfType: "none",
      perfValue: 0,
      performance: 0,
      imageId: "",
      imageQuery: "",
      remark: "",
    };
  });
  const grossAmount = items.reduce((sum, item) => sum + item.amount, 0);
  const totalAmount = long ? grossAmount * 0.9 - 5 : grossAmount;
  return {
    id: "o1",
    code: "GD202503090007",
    customerName: long ? "滨江区第一实验中学教育集团（总校区）" : "滨江一中",
    customerPhone: "138 0000 0000",
    contact: "陈老师",
    taskName: "春季运动会物料",
    projectName: long ? "春季田径运动会暨校园开放日宣传物料" : "",
    requirement: long ? "横幅加急，周三上午九点前送到南门传达室，尾数按实际面积结算" : "",
    deliveryAt: "2025-03-11 17:00",
    items,
    discountRate: long ? 90 : 100,
    grossAmount,
    discountAmount: long ? 5 : 0,
    wipeAmount: long ? 0.5 : 0,
    totalAmount,
    receivedAmount: long ? 100 : 0,
    prepayAmount: long ? 50 : 0,
    unpaidAmount: Math.max(0, long ? totalAmount - 100.5 : totalAmount),
    costAmount: 0,
    perfAmount: 0,
    payMethod: "月结挂账",
    accountId: "",
    status: "unpaid",
    remark: "",
    operatorId: "u1",
    operatorName: "李娜",
    businessDate: "2025-03-09 15:20",
    createdAt: "2025-03-09 15:20:31",
    updatedAt: "2025-03-09 15:20:31",
    printCount: 0,
    printedAt: "",
    customerId: "",
    refunds: long
      ? [
          {
            id: "r1",
            date: "2025-03-10",
            amount: 12,
            accountId: "",
            payMethod: "微信",
            reason: "少印一张",
            operatorId: "u1",
            operatorName: "李娜",
            createdAt: "2025-03-10 09:00:00",
          },
        ]
      : [],
    payments: [],
    invoiceNo: "",
    invoiceTitle: "",
    invoiceTaxNo: "",
    invoiceType: "",
    invoiceAmount: 0,
    taxRate: 0,
    invoiceDate: "",
  };
}
