/*
 * Lays out a page of bookings from the list that useBookingList prepares: the figures, the
 * breakdown by category, the tools and the table. Choices of category and days go back into that
 * list, which then yields new rows, while creating, exporting and navigating are left to the
 * callbacks of the page around it. The breakdown appears only from two categories on, since a
 * single one would merely say 100% or 0%. The table draws only the rows loaded so far, and its
 * footer asks for more.
 */
import type { ReactNode } from "react";
import { formatMoney } from "../../../core/basics/numbers";
import type { Booking } from "../../../core/bookings";
import { ExportButton } from "../../../parts/ExportButton";
import { Choice, optionsOf } from "../../../parts/list/Choice";
import { DaySpan } from "../../../parts/list/DaySpan";
import { ListHead } from "../../../parts/list/ListHead";
import { OtherDays } from "../../../parts/list/OtherDays";
import type { Go } from "../../../parts/navigation";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Figures } from "../../../ui/Figure";
import { LoadMoreFooter } from "../../../ui/LoadMoreFooter";
import { type Column, DataTable } from "../../../ui/table/DataTable";
import { ListScroll } from "../../../ui/table/ListScroll";
import type { CategoryShare } from "./bookingSums";
import type { BookingList } from "./useBookingList";
import "./bookings.css";

interface BookingPageProps<Item extends Booking> {
  page: "expenses" | "incomes";
  /**
   * Filters, rows and account names must come from this one list: the export looks names up in
   * `list.accountNames` and gets "" for an account that is not there.
   */
  list: BookingList<Item>;
  columns: readonly Column<Item>[];
  words: {
    /** "支出" or "收入". */
    kind: string;
    /**
     * Small print under the heading of the breakdown, so it is unseen while the period has fewer
     * than two categories.
     */
    shares: string;
    placeholder: string;
    add: string;
    /** In the middle of the page, until there is one. */
    addFirst: string;
    /**
     * Stands in the table whenever it has no rows, be it that nothing was ever booked or that the
     * filters and days hide everything; the action beside it tells these cases apart.
     */
    empty: string;
  };
  /** The page's sums. */
  figures: ReactNode;
  /** Answers whether a file was saved. */
  onExport: (accountName: (id: string) => string) => Promise<boolean>;
  /**
   * Reached from the tool button and from the empty table. Both need an active account: the first
   * is disabled without one, the second is not drawn.
   */
  onNew: () => void;
  /**
   * Used only to lead to the accounts when none is active, and offered only to users who may view
   * them.
   */
  go: Go;
  /** The page's dialogs. */
  children: ReactNode;
}

/** What the pages of expenses and of other incomes have in common: sums, their parts, and the list with its tools. */
export function BookingPage<Item extends Booking>(props: BookingPageProps<Item>) {
  const { page, list, columns, words, figures, onExport, onNew, go, children } = props;
  const { accounts, can } = useApp();
  // `shown` is everything that passes the filters, `paged.visible` the part drawn so far. The
  // message after an export counts `shown`: with 120 found and 50 drawn it says 120. `shares`
  // covers the whole period, so its percentages don't move when a category is chosen.
  const { shown, paged, shares, filters } = list;
  // Accounts that are switched off don't count: with two accounts, both inactive, the page asks
  // for an account first, just as with none.
  const hasAccount = accounts.some(({ active }) => active);

  return (
    <div className="page fill bookings">
      <Figures label={`${words.kind}汇总`}>{figures}</Figures>
      {shares.length > 1 && <Shares title={`${words.kind}构成`} note={words.shares} shares={shares} />}
      <section className="card list">
        <ListHead
          list={list}
          page={page}
          placeholder={words.placeholder}
          filters={
            <>
              <Choice
                label={`筛选${words.kind}类别`}
                options={optionsOf("全部类别", list.categories, filters.chosen.category)}
                value={filters.chosen.category}
                onChange={(category) => list.choose("category", category)}
              />
              <DaySpan optional days={list.days} onChange={list.chooseDays} />
            </>
          }
        >
          <ExportButton
            onExport={() => onExport((id) => list.accountNames.get(id) ?? "")}
            done={`已导出 ${shown.length} 笔${words.kind}`}
          />
          <Button
            kind="primary"
            icon="plus"
            disabled={!hasAccount}
            title={hasAccount ? undefined : "请先在「资金账户」里新增或启用一个账户"}
            onClick={onNew}
          >
            {words.add}
          </Button>
        </ListHead>
        <ListScroll shownBy={list.shownBy} columnsWidth={66}>
          <DataTable
            columns={columns}
            rows={paged.visible}
            empty={{
              icon: "money",
              text: words.empty,
              action: hasAccount ? (
                list.neverBooked ? (
                  <Button onClick={onNew}>{words.addFirst}</Button>
                ) : (
                  <OtherDays
                    count={list.onOtherDays}
                    unit={`笔${words.kind}`}
                    filter={() => list.chooseDays({ from: "", to: "" })}
                  />
                )
              ) : (
                can("viewAccounts") && <Button onClick={() => go("accounts")}>先新增一个资金账户</Button>
              ),
            }}
          />
          <LoadMoreFooter
            shown={paged.visible.length}
            total={paged.total}
            onMore={paged.loadMore}
            unit={`笔${words.kind}`}
          />
        </ListScroll>
      </section>
      {children}
    </div>
  );
}

/** What the period consists of, in one line where there is room. */
const Shares = ({ title, note, shares }: { title: string; note: string; shares: readonly CategoryShare[] }) => (
  <section className="card bar">
    <div>
      <h2>{title}</h2>
      <small>{note}</small>
    </div>
    <ul>
      {shares.map(({ category, amount, share }) => (
        <li key={category} className="tag">
          {category} <b className="num">{formatMoney(amount)}</b> {share}%
        </li>
      ))}
    </ul>
  </section>
);
