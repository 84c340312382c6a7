/*
 * Checks what is let through of the actions and list filters that come from outside.
 * validateActions takes a raw list and gives back either completed actions or a refusal with a
 * reason and a text. The filter functions refuse nothing as a whole: they drop what does not fit
 * the page or the question and keep the rest. Most checks are tables, where a new case is one more
 * row.
 */
import { describe, expect, test } from "vitest";
import { validateActions } from "./actionRegistry";
import { pickExpenseFilters, pickProductFilters, sanitizeFilterArgs } from "./listFilters";

/**
 * The current page matters: prefilling the order form is taken here, while the quote form is
 * refused as off_page.
 */
const onNew = { question: "", currentPage: "new" } as const;
/**
 * Gives the action or the reason of its refusal, so both tables below can use it.
 */
const check = (action: object, context: Parameters<typeof validateActions>[1] = onNew) => {
  const verdict = validateActions([action], context);
  return verdict.ok ? verdict.actions[0] : verdict.reason;
};

describe("an action from outside", () => {
  test.each([
    [{ type: "navigate", page: " orders " }, { page: "orders" }],
    [
      { type: "navigate", page: "orders", extra: { id: " o1 ", cap: "owner" } },
      { page: "orders", extra: { id: "o1" } },
    ],
    [
      { type: "highlight", anchor: "orders-search", page: "new" },
      { page: "orders", label: "单据搜索框" },
    ],
    [
      { type: "openDraft", kind: "quote", draftId: "d1", entityId: "q1" },
      { page: "quoteEdit", mode: "create" },
    ],
    [{ type: "openDraft", kind: "order", draftId: "d1", mode: "update", entityId: "o1" }, { entityId: "o1" }],
    [{ type: "prefillForm", form: "order", draftId: "d1", fields: [" a ", 1, ""] }, { fields: ["a"] }],
    [{ type: "selectTab", page: "orders", tab: "unpaid" }, { tab: "unpaid" }],
    [{ type: "scrollTo", page: "new", anchor: "settle-card" }, { anchor: "settle-card" }],
    [{ type: "focusField", page: "customers", field: "customers-name" }, { field: "customers-name" }],
  ])("%j is taken", (raw, expected) => {
    // Only the keys named here and in the row are compared. The version and the source are filled
    // in, since no row sends them.
    expect(check(raw)).toMatchObject({ type: raw.type, v: 2, source: "local", ...expected });
  });

  // "toString" and "constructor" are names that every plain object inherits. A lookup that did not
  // ask for own keys would find them and take them for a known action or page.
  test.each([
    [{ type: "saveOrder", id: "o1" }, "not_whitelisted"],
    [{ type: "toString" }, "not_whitelisted"],
    [{ type: "navigate", page: "orders", v: 3 }, "protocol_version"],
    [{ type: "navigate", page: "quoteEdit" }, "bad_args"],
    [{ type: "navigate", page: "constructor" }, "bad_args"],
    [{ type: "highlight", anchor: "delete-all" }, "bad_args"],
    [{ type: "openDraft", kind: "order", draftId: "d1", mode: "update" }, "bad_args"],
    [{ type: "openDraft", kind: "account", draftId: "d1" }, "bad_args"],
    [{ type: "prefillForm", form: "quote", draftId: "d1" }, "off_page"],
    [{ type: "selectTab", page: "orders", tab: "deleted" }, "bad_args"],
    [{ type: "scrollTo", page: "orders", anchor: "settle-card" }, "bad_args"],
    [{ type: "focusField", page: "customers", field: "customers-creditLimit" }, "bad_args"],
    [{ type: "filter", page: "customers", filters: { search: "晨光" } }, "bad_args"],
  ])("%j is refused: %s", (raw, reason) => {
    expect(check(raw)).toBe(reason);
  });

  test("cannot lower its own risk or carry arguments of its own", () => {
    const draft = { type: "openDraft", kind: "order", draftId: "d1", risk: "read", needConfirm: false, price: 1 };
    // The id is trimmed before it is cut to 80 characters; the other way round the leading blank
    // would count and 79 would be left.
    const action = check({ ...draft, id: ` ${"x".repeat(100)}`, source: "model", traceId: "t1" });
    expect(action).toMatchObject({
      risk: "draft",
      needConfirm: true,
      id: "x".repeat(80),
      source: "model",
      traceId: "t1",
    });
    // Needs a check of its own, because toMatchObject passes over keys it was not given.
    expect(action).not.toHaveProperty("price");
  });
});

describe("a list of actions", () => {
  const navigate = { type: "navigate", page: "orders" };
  const types = (raw: unknown) => {
    const verdict = validateActions(raw, onNew);
    return verdict.ok ? verdict.actions.map(({ type }) => type) : verdict.detail;
  };

  // A list is taken or refused as a whole: one unknown action stops the good one before it.
  // Repeats are no error; the first stays, whether the same action comes twice or another one
  // carries its id.
  test.each([
    ["has at most three", Array(4).fill(navigate), "一次最多 3 个动作"],
    ["is a list", { 0: navigate }, "动作列表格式不对"],
    ["may be empty", [], []],
    ["does nothing when one action is bad", [navigate, { type: "drop" }], "未知动作"],
    ["does each thing once", [navigate, { ...navigate, v: 2 }], ["navigate"]],
    [
      "does each id once",
      [
        { ...navigate, id: "a" },
        { type: "highlight", anchor: "wipe-row", id: "a" },
      ],
      ["navigate"],
    ],
  ])("%s", (_, raw, expected) => {
    expect(types(raw)).toEqual(expected);
  });
});

// A search has to be borne out by the question: 晨光广告 is found in “晨光 广告” despite the blank, 别家 is
// not and goes, leaving the status. A period such as 本月 is no search even when it was asked for.
// Dates in the wrong order go together, and null means that nothing usable is left.
test.each([
  ["orders", { search: "晨光广告", status: "已结" }, "筛选 晨光 广告 的单据", { search: "晨光广告", status: "paid" }],
  ["orders", { search: "别家", status: "未结清" }, "看晨光的欠款", { status: "unpaid" }],
  ["orders", { search: "本月" }, "本月的单据", null],
  ["orders", { search: "「」" }, "看「晨光」", null],
  ["orders", { status: "constructor" }, "", null],
  ["orders", { from: "2024-05-01", to: "2024-05-31" }, "", { from: "2024-05-01", to: "2024-05-31" }],
  ["orders", { from: "2024-05-01", to: "2024-04-01", status: "paid" }, "", { status: "paid" }],
  ["products", { category: "名片", from: "2024-05-01", to: "2024-05-31" }, "看名片类", { category: "名片" }],
  ["receivables", { search: "晨光", status: "paid" }, "晨光欠多少", { search: "晨光" }],
  ["invoices", { search: "晨光", status: "待开票" }, "晨光待开票", { status: "pending" }],
  ["users", { search: "晨光" }, "晨光", null],
])("%s asked to show %j for “%s” shows %j", (page, filters, question, expected) => {
  expect(sanitizeFilterArgs(filters, page, question)).toEqual(expected);
});

test("an empty search clears a page's search, other empty filters change nothing", () => {
  // The empty search must survive, or a page could not be told to show everything again; the empty
  // category is dropped.
  expect(pickProductFilters({ search: "", category: "" })).toEqual({ search: "" });
  expect(pickExpenseFilters({ category: "房租", from: "2024-05-01", status: "x" })).toEqual({
    category: "房租",
    from: "2024-05-01",
  });
});
