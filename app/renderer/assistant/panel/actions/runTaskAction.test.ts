import { afterEach, expect, test, vi } from "vitest";
import { actionBus } from "../../../parts/handoff/actionBus";
import { setNavigationBroker } from "../../../parts/navigationBroker";
import type { AppStore } from "../../../state/appStore";
import { createNavigationBudget } from "../../tasks/actions/runActions";
import { createPanel } from "../panel";
import { createPanelView } from "../panelView";
import { createActionHost } from "./actionHost";
import { runTaskAction } from "./runTaskAction";

afterEach(() => setNavigationBroker(null));

test("a task takes nobody to a page that is closed to them, and looks for nothing of it elsewhere", async () => {
  const [toast, request] = [vi.fn(), vi.fn()];
  setNavigationBroker({ request, losesWork: () => false });
  const app = () => ({ toast, can: () => false }) as unknown as AppStore;
  const panel = createPanel({ app, page: () => "dashboard", go: () => {}, desktop: true, view: createPanelView() });
  const options = { question: "谁欠得最多", navigations: createNavigationBudget(), receiptRate: 0 };
  await runTaskAction(panel, { type: "navigate", page: "receivables" }, options);
  await runTaskAction(panel, { type: "highlight", anchor: "receivables-search" }, options);
  expect(toast.mock.calls).toEqual([["当前账号没有查看该页面的权限", "info"]]);
  expect(request).not.toHaveBeenCalled();
});

test("a list that the assistant filters shows all that it was asked for, whatever it was filtered by before", () => {
  const app = () => ({}) as AppStore;
  const panel = createPanel({ app, page: () => "orders", go: () => {}, desktop: true, view: createPanelView() });
  const take = vi.fn();
  const leave = actionBus.subscribeHandoff("orders", take);
  createActionHost(panel, { isPressed: true }).setFilter("orders", { status: "unpaid" });
  expect(take).toHaveBeenLastCalledWith({ only: true, status: "unpaid" });
  leave();
});
