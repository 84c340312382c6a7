import { PAID_FROM_ACCOUNT } from "../../../core/bookings";
import { newId } from "../../../core/ids";
import type { DateText, Money } from "../../../core/records/common";
import type { EXPENSE_CATEGORIES } from "../../../core/vocabulary";
import type { QueryData } from "../askOptions";
import type { ExpenseDraft } from "../assistantReply";

// "记一笔买相纸 500 元": a spending told in passing.

/** Which words name which kind of expense. The first row that a text answers to counts. */
export const EXPENSE_CATEGORY_RULES: readonly { category: (typeof EXPENSE_CATEGORIES)[number]; words: RegExp }[] = [
  { category: "房租", words: /房租|租金|门面|门市|租的/ },
  // 墨水费 is none.
  { category: "水电费", words: /水电|(?<!墨)水费|电费|自来水|电卡|供电|水务/ },
  { category: "宽带话费", words: /宽带|话费|网费|流量|手机费/ },
  { category: "设备维修", words: /维修|修理|配件|保养|硒鼓|墨头/ },
  { category: "员工工资", words: /工资|薪水|奖金|发薪|提成/ },
  { category: "税费", words: /税|社保|公积金/ },
  { category: "运费快递", words: /快递|运费|邮费|物流|顺丰|德邦/ },
  { category: "业务招待", words: /招待|请客|吃饭|餐费|烟|酒(?!精)|茶叶/ },
  { category: "办公耗材", words: /纸|墨|碳粉|耗材|胶水|喷绘布|KT板/i },
];

/** What a sentence or a bill says of an expense. */
export interface ExpenseReading {
  amount: Money | null;
  category: string | null;
  payee: string;
  /** A supplier of the shop that was named. */
  supplierName: string;
  date: DateText;
  settled: boolean;
  /** Becomes the remark. */
  question: string;
}

const REMARK_LENGTH = 120;

/** The card of a reading. What the reading lacks is named in `missing`. */
export function buildExpenseDraft(
  { amount, category, payee, supplierName, date, settled, question }: ExpenseReading,
  { accounts, suppliers }: Pick<QueryData, "accounts" | "suppliers">,
  source: ExpenseDraft["source"] = "local",
): ExpenseDraft {
  const supplier = supplierName ? suppliers.find(({ name }) => name === supplierName) : undefined;
  const paidTo = payee || supplier?.name || "";
  const account = accounts.find(({ active }) => active !== false) ?? accounts[0];
  return {
    id: newId("expdraft"),
    date,
    category: category ?? "其他",
    amount: amount ?? 0,
    payee: paidTo,
    supplierId: supplier?.id ?? "",
    accountId: account?.id ?? "",
    payMethod: PAID_FROM_ACCOUNT,
    settled,
    invoiceNo: "",
    remark: question.slice(0, REMARK_LENGTH),
    missing: [...(amount === null ? ["金额"] : []), ...(paidTo ? [] : ["收款方"])],
    note: `金额、类别、收款方都可以在卡上改；点「确认记账」才写入。${supplier ? `已关联供货商「${supplier.name}」。` : ""}`,
    source,
  };
}
