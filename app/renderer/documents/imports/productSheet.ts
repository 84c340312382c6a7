import type { Money } from "../../core/records/common";
import type { PerformanceType } from "../../core/records/order";
import { parsePerfType, readSheetNumber, readSheetPercent, unitOfPrice } from "../importCells";
import { tellNoRecord } from "./listRows";
import { createSeenTexts, type LineCells, readSheetImport, type SheetImport } from "./sheetImport";
import { isProductExample } from "./templates";

/** One product of a price list, as the file has it. */
export interface ProductRow {
  line: number;
  name: string;
  code: string;
  category: string;
  spec: string;
  unit: string;
  cost: Money;
  price: Money;
  perfType: PerformanceType;
  perfValue: number;
  stock: number;
  remark: string;
}

const HEADERS = {
  name: ["货品名称", "名称", "品名", "商品名称", "产品名称", "货品", "商品", "产品", "项目"],
  code: ["货品编号", "编号", "商品编号", "编码"],
  category: ["分类", "类目", "类别", "大类"],
  spec: ["规格", "规格描述", "描述"],
  unit: ["计量单位", "单位"],
  cost: ["成本单价", "成本", "进货价", "进价", "成本价", "采购价"],
  price: ["显示价格", "售价", "价格", "单价", "零售价", "销售价", "现价", "散客价", "散客", "原价"],
  perfType: ["绩效方式", "员工绩效", "绩效"],
  perfValue: ["绩效值", "绩效数值"],
  stock: ["库存", "库存数量"],
  remark: ["备注", "说明"],
} as const;

/** Reads a price list: the filled template, or the program's own export. */
export function parseProductImport(file: File): Promise<SheetImport<ProductRow>> {
  const isRepeated = createSeenTexts();
  let above = "";
  let category = "";
  const findRepeat = ({ code }: ProductRow) => isRepeated(code) && `编号「${code}」在文件内重复`;
  const readLine = ({ line, text, number }: LineCells): ProductRow | string => {
    const [spec, code] = [text(HEADERS.spec), text(HEADERS.code)];
    // Beside its further specifications a name may be left out.
    const name = text(HEADERS.name) || (spec && above);
    if (!name) return "没有「货品名称」";
    const reason = tellNoRecord(name);
    if (reason) return reason;
    above = name;
    // Many lists name it beside the first goods of each group only; where goods have codes, a blank one is none.
    category = text(HEADERS.category) || (code ? "" : category);
    const perfType = parsePerfType(text(HEADERS.perfType));
    const row: ProductRow = {
      line,
      name,
      code,
      category: category || "其他服务",
      spec,
      unit: text(HEADERS.unit) || unitOfPrice(text(HEADERS.price)) || "个",
      cost: number(HEADERS.cost),
      price: number(HEADERS.price),
      perfType,
      perfValue: number(HEADERS.perfValue, perfType === "rate" ? readSheetPercent : readSheetNumber),
      stock: number(HEADERS.stock),
      remark: text(HEADERS.remark),
    };
    if (Math.min(row.price, row.cost) < 0) return `「${name}」的价格小于 0`;
    return isProductExample(row) ? `「${name}」是模板自带的示例` : row;
  };
  return readSheetImport(file, "货品名称、分类、计量单位、成本单价、显示价格", HEADERS, readLine, findRepeat);
}
