import { expect, test } from "vitest";
import { getDraftPayload } from "../client/draftRegistry";
import { actionBus } from "../protocol/actionBus";
import { effectiveDiscountRate } from "./discountRate";
import { buildOrderDraft } from "./orderDraft";
import { parseOrderText } from "./orderText";
import { claimQuoteDraftHandoff, publishOrderDraftHandoff, publishQuoteDraftHandoff } from "./publishDrafts";
import { buildQuoteDraft } from "./quoteDraft";

test("order entry finds the newest draft", () => {
  const drafts = ["甲公司", "乙公司"].map((name) => buildOrderDraft(parseOrderText(`客户是${name}`), [], [], "local"));
  drafts.forEach(publishOrderDraftHandoff);
  expect(actionBus.pending("new")).toBe(1);
  const action = actionBus.claimNext("new");
  expect(action).toMatchObject({ type: "openDraft", kind: "order", mode: "create" });
  expect(action?.type === "openDraft" && getDraftPayload(action.draftId)).toBe(drafts[1]);
});

test("the quote editor takes the newest draft once", () => {
  for (const customerName of ["甲公司", "乙公司"]) {
    publishQuoteDraftHandoff(buildQuoteDraft({ customerName }, [], [], "local"));
  }
  expect(claimQuoteDraftHandoff()).toEqual({ title: "乙公司 报价", customerName: "乙公司", items: [] });
  expect(claimQuoteDraftHandoff()).toBeNull();
});

test.each([
  [{ rateTouched: false, discountRate: 95, customerDiscountRate: 88 }, 88],
  [{ rateTouched: false, discountRate: 95 }, 95],
  [{ rateTouched: true, discountRate: 95, customerDiscountRate: 88 }, 95],
  [{ rateTouched: false, discountRate: 95, customerDiscountRate: 120 }, 100],
  [{ rateTouched: false, discountRate: 95, customerDiscountRate: -5 }, 0],
])("of %o the rate %s counts", (rates, rate) => {
  expect(effectiveDiscountRate(rates)).toBe(rate);
});
