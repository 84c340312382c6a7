import { expect, test } from "vitest";
import { findUnpriced, noteGift, tellUnpriced } from "./gifts";
import { blankQuoteItem } from "./quoteLines";

const line = (name: string, fields = {}) => ({ ...blankQuoteItem(), name, ...fields });

test.each([
  ["a price that was left out", [line("名片")], {}, [0]],
  ["one of two of a name", [line("名片", { price: 5 }), line("名片")], {}, [1]],
  ["a name that says so", [line("海报（赠送）"), line("免费设计")], {}, []],
  ["a word beside it", [line("海报", { remark: "赠" })], {}, []],
  ["a place for a line, and one without a quantity", [line(""), line("海报", { qty: 0 })], {}, []],
  ["what was free before", [line("海报"), line("名片")], { stored: { items: [line("海报")] } }, [1]],
])("forgotten or given away: %s", (_, items, form, lines) => {
  expect(findUnpriced({ items, ...form })).toEqual(lines);
});

test("a 0 that was typed is meant, an emptied box is not", () => {
  const form = noteGift({ items: [line("名片")] }, "名片", true);
  expect(findUnpriced(form)).toEqual([]);
  expect(findUnpriced(noteGift(form, "名片", false))).toEqual([0]);
});

test("lines that the customer would read as free are named, gifts without a name are none", () => {
  const [card, poster, blank] = ["名片", "海报", ""].map((name) => ({ ...blankQuoteItem(), name }));
  expect(tellUnpriced({ items: [{ ...card!, price: 5 }, poster!, blank!] })).toBe(
    "「海报」没有填报价，客户会看到 0.00",
  );
  expect(tellUnpriced({ items: [card!, poster!] })).toContain("「名片」等 2 项");
  expect(tellUnpriced({ items: [{ ...card!, price: 5 }, blank!] })).toBe("");
});
