/*
 * Merges a typed form with a newer stored copy, using the state it was opened from to tell whose
 * change is whose.
 */
import { expect, test } from "vitest";
import { keepTyped, replacedEntries } from "./sameFields";

const entry = (id: string, text = id) => ({ id, text });

test("a newer copy keeps what was typed, entry by entry", () => {
  const opened = { name: "蓝天", phone: "1", certs: [entry("a"), entry("b"), entry("c"), entry("d")] };
  const form = { ...opened, name: "蓝天图文", certs: [entry("b", "typed"), entry("c"), entry("d"), entry("mine")] };
  const latest = { ...opened, phone: "2", certs: [entry("a"), entry("b"), entry("c", "changed"), entry("theirs")] };
  // Entry a was removed here and d by the others, so both go; c was not touched here and takes
  // their text.
  expect(keepTyped(form, opened, latest)).toEqual({
    name: "蓝天图文",
    phone: "2",
    certs: [entry("b", "typed"), entry("c", "changed"), entry("mine"), entry("theirs")],
  });
});

test("lines, which have no id, are put together by their names; what two people changed in one line is told", () => {
  const line = (name: string, price = 1) => ({ name, price });
  const opened = [line("名片"), line("海报"), line("展架"), line("海报", 2)];
  const form = [line("名片", 5), line("海报"), line("海报", 2), line("喷绘")];
  const latest = [line("名片", 7), line("海报", 3), line("展架"), line("海报", 2), line("喷绘", 9), line("锦旗")];
  expect(keepTyped({ items: form }, { items: opened }, { items: latest }).items).toEqual([
    ...[line("名片", 5), line("海报", 3), line("海报", 2), line("喷绘"), line("喷绘", 9), line("锦旗")],
  ]);
  expect(replacedEntries(form, opened, latest)).toEqual([line("名片", 7)]);
  // One of two banners was cancelled, and the other made larger.
  const [one, other, larger] = [line("喷绘"), line("喷绘", 2), line("喷绘", 5)];
  // Exact matches are made before matches by name, so the one line left counts as the second
  // unchanged, not as the first with a new price.
  for (const [mine, theirs] of [
    [[one, larger], [other]],
    [[other], [one, larger]],
  ] as const) {
    expect(keepTyped({ items: mine }, { items: [one, other] }, { items: theirs })).toEqual({ items: [larger] });
  }
  // One person has renamed a line, and the other one given it a price.
  const renamed = line("喷绘 外墙");
  // The renamed line is found by its place alone. Figures are joined only under an unchanged name,
  // so the typed line stays whole and the stored one is reported.
  expect(keepTyped({ items: [larger] }, { items: [one] }, { items: [renamed] })).toEqual({ items: [larger] });
  expect(replacedEntries([larger], [one], [renamed])).toEqual([renamed]);
  const price = (productId: string, price: number) => ({ productId, price });
  // Both sides added a price for product a; without a name the product id decides, so the typed
  // price stays and only b is added.
  const prices = keepTyped({ prices: [price("a", 1)] }, { prices: [] }, { prices: [price("a", 2), price("b", 3)] });
  expect(prices).toEqual({ prices: [price("a", 1), price("b", 3)] });
});
