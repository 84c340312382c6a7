import { renderToStaticMarkup } from "react-dom/server";
import { expect, test } from "vitest";
import { SettleDifferenceChooser } from "./SettleDifferenceChooser";

const ignore = () => {};
const callbacks = { onKind: ignore, onWipe: ignore, onKeep: ignore, onUndo: ignore, onReason: ignore };
const markup = (diff: number, choice: "wipe" | "keep" | null, rest = {}) =>
  renderToStaticMarkup(<SettleDifferenceChooser {...callbacks} diff={diff} kind="" active={choice} {...rest} />);

test("a difference of less than a cent asks nothing", () => {
  expect(markup(0.009, null)).toBe("");
  expect(markup(0.01, null)).toContain("还差 ¥0.01 没对上，这笔差额怎么算？");
});

test("a large wipe asks for its reason once it is chosen", () => {
  const needsReason = { reasonRequired: true };
  expect(markup(3, "wipe", needsReason)).toContain("抹零原因");
  expect(markup(3, "keep", needsReason)).not.toContain("抹零原因");
});

test("a wipe that is not allowed says why, on the button and below", () => {
  const blocked = markup(3, null, { wipeAllowed: false, wipeBlockedHint: "只有店主可以" });
  expect(blocked).toMatch(/<button[^>]*disabled=""[^>]*>这 3\.00 算抹零/);
  expect(blocked.match(/只有店主可以/g)).toHaveLength(2);
});
