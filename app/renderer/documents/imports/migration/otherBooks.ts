import type { PageKey } from "../../../core/pageTitles";
import type { ImportKind } from "../../../core/vocabulary";
import { normalizeHeader } from "./columns";
import type { ImportTable } from "./importTable";

// Lists of what the shop itself paid or owes have the same columns as those of its customers: 单位, 金额, 日期.

export interface OtherBook {
  /** What the list is of. */
  what: string;
  /** How it comes into the ledger, and the page and button for that. */
  how: string;
  page: PageKey;
  button: string;
}

interface Signs extends OtherBook {
  /** In the title, on the tab or in the name of the file. */
  names: RegExp;
  heads?: RegExp;
}

const WRITE_EXPENSES = { how: "请到「日常支出」一笔一笔记", page: "expenses", button: "记一笔支出" } as const;
const WRITE_PURCHASES = {
  how: "请到「进货录入」补记进货单，没付的记成未付",
  page: "purchases",
  button: "新增进货单",
} as const;

const BOOKS: readonly Signs[] = [
  {
    ...WRITE_EXPENSES,
    what: "店里发的工资",
    names: /工资|薪[资酬水]/,
    heads: /^(?:底薪|基本工资|[应实]发(?:工资|金额)?)$/,
  },
  { ...WRITE_EXPENSES, what: "店里的支出", names: /支出|开支|开销|花销|报销/ },
  {
    ...WRITE_PURCHASES,
    what: "店里欠别人的钱",
    names: /应付(?!金额)|我们?店?里?[还尚]?欠|欠(?:别人|人家|供[货应]商|厂[家商])/,
  },
  { ...WRITE_PURCHASES, what: "店里的进货", names: /进货/, heads: /^供[货应](?:商|单位)(?:名称)?$/ },
];

/** Whose list it is, where the head or a name says so: 客户, 欠款单位 or 收入支出. */
const OF_CUSTOMERS = /客户|顾客|会员|买家|甲方|欠款单位|销售|营业|订单|开单|收入|收支|应收/;
const BALANCES_OF_CUSTOMERS: readonly ImportKind[] = ["orders", "openingReceivable", "openingPrepay"];

/** What a sheet holds that would come in as money of customers and is none; nothing for any other sheet. */
export function findOtherBook(
  kind: ImportKind,
  { title = "", sheetName, headers }: Pick<ImportTable, "title" | "sheetName" | "headers">,
  fileName: string,
): OtherBook | undefined {
  if (!BALANCES_OF_CUSTOMERS.includes(kind) || headers.some((head) => OF_CUSTOMERS.test(head))) return undefined;
  const heads = headers.map(normalizeHeader);
  const byHead = BOOKS.find((book) => heads.some((head) => book.heads?.test(head)));
  // What stands nearest to the rows is the surest.
  const name = [title, sheetName, fileName].find(
    (text) => OF_CUSTOMERS.test(text) || BOOKS.some(({ names }) => names.test(text)),
  );
  return byHead ?? (name && !OF_CUSTOMERS.test(name) ? BOOKS.find(({ names }) => names.test(name)) : undefined);
}
