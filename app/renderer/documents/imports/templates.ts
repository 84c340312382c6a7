import { exportWorkbook } from "../exportWorkbook";
import { CUSTOMER_IMPORT_HEADERS, PRODUCT_IMPORT_HEADERS } from "../importCells";
import type { ProductRow } from "./productSheet";

const productExamples = (category = "", unit = "") => [
  [
    "",
    "黑白复印 A4 单面",
    category || "数码快印",
    "70g 双胶纸",
    unit || "张",
    0.1,
    0.3,
    "按数量固定金额",
    0.05,
    0,
    "编号留空会按现有规则自动生成",
  ],
  [
    "",
    "户外写真喷绘",
    category || "写真喷绘",
    "含覆膜，按平方米计价",
    "平方米",
    12,
    28,
    "按金额比例提成",
    5,
    0,
    "绩效方式可填：不计绩效 / 按数量固定金额 / 按金额比例提成",
  ],
];

/** Whether a line still says what the template shows. With a price of the shop's own it is a product. */
export const isProductExample = ({ name, spec, cost, price, remark }: ProductRow) =>
  productExamples().some((example) => [name, spec, cost, price, remark].every((cell) => example.includes(cell)));

/** Begins the names of the customers that the template shows. */
export const EXAMPLE_MARK = "示例：";

/** Saves the empty price list, with two lines that show how to fill it. False when the user chose not to. */
export const downloadProductImportTemplate = (
  categories: readonly string[],
  units: readonly string[],
): Promise<boolean> =>
  exportWorkbook(
    [
      {
        name: "货品导入",
        rows: [PRODUCT_IMPORT_HEADERS, ...productExamples(categories[0], units[0])],
        widths: [14, 26, 14, 22, 10, 10, 10, 18, 8, 8, 34],
      },
    ],
    "货品导入模板.xlsx",
  );

/** Saves the empty customer list, with two lines that show how to fill it. False when the user chose not to. */
export const downloadCustomerImportTemplate = (): Promise<boolean> =>
  exportWorkbook(
    [
      {
        name: "客户导入",
        rows: [
          CUSTOMER_IMPORT_HEADERS,
          [
            "",
            `${EXAMPLE_MARK}江城第一医院`,
            "VIP 客户",
            90,
            5000,
            30,
            "王主任",
            "13800000001",
            "江城市人民路 1 号",
            "江城第一医院",
            "",
            "是",
            "编号留空即可；等级可填 普通客户 / VIP 客户 / 同行客户",
          ],
          [
            "",
            `${EXAMPLE_MARK}晨光图文`,
            "同行客户",
            100,
            0,
            0,
            "李老板",
            "13800000002",
            "",
            "",
            "",
            "是",
            "协议折扣率 100 = 不打折，90 = 九折；账期 0 = 现结",
          ],
        ],
        widths: [12, 24, 12, 12, 10, 10, 10, 14, 24, 24, 20, 8, 36],
      },
    ],
    "客户导入模板.xlsx",
  );
