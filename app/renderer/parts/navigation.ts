import type { Can } from "../core/figureRights";
import { PAGE_TITLES, type PageKey } from "../core/pageTitles";
import type { CapKey } from "../core/vocabulary";
import type { IconName } from "../ui/icons/Icon";

// Where the user can be, and what the menu offers of it.

export interface RouteExtra {
  /** The record that the page is about, or the key of a group of records. */
  id?: string;
  /** The page that led here, for pages that lead back. */
  from?: PageKey;
}

export interface PageRoute extends RouteExtra {
  name: PageKey;
}

/** Takes the user to a page. Unsaved work is asked about first. */
export type Go = (page: PageKey, extra?: RouteExtra) => void;

/** What every page gets from the frame. */
export interface PageProps {
  route: PageRoute;
  go: Go;
  /**
   * A page reports whether leaving it would lose something: then the user is asked first. `isKept` when what was typed is
   * offered again to the user who comes back.
   */
  onDirtyChange: (dirty: boolean, isKept?: boolean) => void;
}

/** The part of the settings where the user's own password is changed, as the `id` of a way there. */
export const PASSWORD_PLACE = "password";

/** The pages on which one document is written for a customer. */
export const isDocumentPage = (page: PageKey) => page === "new" || page === "quoteEdit";

export const FIRST_ROUTE: PageRoute = { name: "dashboard" };

/** Tells one record's page from another's: between two places, whatever is typed on the page is lost. */
export const placeOf = ({ name, id = "" }: PageRoute) => `${name}/${id}`;

export interface NavItem {
  name: PageKey;
  label: string;
  icon: IconName;
  /** What the user must hold to see the page. */
  cap?: CapKey;
  ownerOnly?: true;
}

const item = (name: PageKey, icon: IconName, rule: Pick<NavItem, "cap" | "ownerOnly"> = {}): NavItem => ({
  name,
  label: PAGE_TITLES[name],
  icon,
  ...rule,
});

export const NAV_GROUPS: readonly { title: string; items: readonly NavItem[] }[] = [
  { title: "日常工作", items: [item("dashboard", "dashboard"), item("new", "order"), item("orders", "list")] },
  {
    title: "客户与报价",
    items: [
      item("customers", "user", { cap: "viewCustomers" }),
      item("receivables", "aging", { cap: "viewReceivables" }),
      item("quotes", "quote"),
      item("bidPackages", "quote", { cap: "manageBidDocs" }),
      item("bidSubjects", "shield", { cap: "manageBidDocs" }),
    ],
  },
  {
    title: "资金与采购",
    items: [
      item("accounts", "money", { cap: "viewAccounts" }),
      item("expenses", "layers", { cap: "viewExpenses" }),
      item("incomes", "money", { cap: "viewIncomes" }),
      item("invoices", "pdf", { cap: "viewInvoices" }),
      item("products", "box", { cap: "manageProducts" }),
      item("suppliers", "truck", { cap: "viewPurchases" }),
      item("purchases", "cart", { cap: "viewPurchases" }),
    ],
  },
  {
    title: "经营分析",
    items: [
      item("reports", "chart", { cap: "viewReports" }),
      item("audit", "lock", { cap: "viewAudit" }),
      item("approvals", "lock", { ownerOnly: true }),
      item("users", "user", { cap: "manageUsers" }),
      item("settings", "settings"),
    ],
  },
];

/** What a page asks of the user, however it is reached. A page without an entry is open to everybody. */
export const PAGE_CAPS: Partial<Record<PageKey, CapKey>> = {
  ...Object.fromEntries(
    NAV_GROUPS.flatMap(({ items }) => items)
      .filter(({ cap }) => cap)
      .map(({ name, cap }) => [name, cap]),
  ),
  statement: "viewReceivables",
  import: "manageSettings",
};

export function mayOpen(page: PageKey, can: Can): boolean {
  const cap = PAGE_CAPS[page];
  return cap === undefined || can(cap);
}

/** The menu of this user. A group keeps its title even when the user may see none of its pages. */
export const menuFor = ({ can, isOwner }: { can: Can; isOwner: boolean }) =>
  NAV_GROUPS.map(({ title, items }) => ({
    title,
    items: items.filter(({ cap, ownerOnly }) => (!cap || can(cap)) && (!ownerOnly || isOwner)),
  }));

const MENU_PAGE_OF: Partial<Record<PageKey, PageKey>> = {
  quoteEdit: "quotes",
  quotePreview: "quotes",
  statement: "receivables",
};

/** The menu item that a page belongs to. */
export const markedItem = ({ name, from = "orders" }: PageRoute): PageKey =>
  name === "receipt" ? from : (MENU_PAGE_OF[name] ?? name);
