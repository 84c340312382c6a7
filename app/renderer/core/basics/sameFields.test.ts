import { expect, test } from "vitest";
import { keepTyped } from "./sameFields";

const entry = (id: string, text = id) => ({ id, text });

test("a newer copy keeps what was typed, entry by entry", () => {
  const opened = { name: "蓝天", phone: "1", certs: [entry("a"), entry("b"), entry("c"), entry("d")] };
  const form = { ...opened, name: "蓝天图文", certs: [entry("b", "typed"), entry("c"), entry("d"), entry("mine")] };
  const latest = { ...opened, phone: "2", certs: [entry("a"), entry("b"), entry("c", "changed"), entry("theirs")] };
  expect(keepTyped(form, opened, latest)).toEqual({
    name: "蓝天图文",
    phone: "2",
    certs: [entry("b", "typed"), entry("c", "changed"), entry("mine"), entry("theirs")],
  });
});
