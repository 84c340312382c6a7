import { expect, onTestFinished, test } from "vitest";
import { launchChromium } from "../support/chromium";
import { buildWindowScript, openWindowScript } from "../support/windowScript";

/** Exists inside the page only. */
declare const customers: typeof import("./customersInWindow");

test("what the assistant prepares opens in the editor, without what its user may not see", async () => {
  const browser = await launchChromium();
  onTestFinished(() => browser.close());
  const script = await buildWindowScript(new URL("customersInWindow.tsx", import.meta.url), "customers");
  const page = await openWindowScript(browser, script);
  const openDraft = (draftId: string) =>
    page.evaluate((draftId) => {
      customers.registerDraftPayload(draftId, { name: "新程科技", phone: "010-5555 0145", discountRate: 10 });
      const draft = { page: "customers", draftId, kind: "customer", mode: "create" } as const;
      return customers.actionBus.request("customers", customers.createLocalAction("openDraft", draft));
    }, draftId);
  const prefill = (draftId: string) =>
    page.evaluate((draftId) => {
      const action = customers.createLocalAction("prefillForm", { form: "customer", draftId });
      return customers.actionBus.request("customers", action);
    }, draftId);
  const field = (label: string) => page.getByRole("dialog").getByLabel(label, { exact: true }).first();

  await page.evaluate(() => customers.show(["viewCustomers", "manageCustomers"]));
  await page.getByText("启明小学").waitFor();
  expect(await openDraft("first")).toBe("done");
  expect(await field("客户名称").inputValue()).toBe("新程科技");
  expect([await openDraft("second"), await prefill("first"), await prefill("second")]).toEqual([
    "blocked",
    "done",
    "blocked",
  ]);
  const told = await page.evaluate(() => customers.getPageSnapshot("customers"));
  expect(told).toMatchObject({
    openModal: { kind: "customer-edit", dirty: true },
    selection: { items: [{ kind: "customer", label: "新程科技", status: "普通客户" }] },
  });

  // A stored customer takes the editor's place; a record that does not exist opens nothing.
  await page.evaluate(() => {
    const values = { id: "cus_2", contact: "李主任", discountRate: 10 };
    customers.publishEditHandoff({ entity: "customer", id: "cus_1", values });
    customers.publishEditHandoff({ entity: "customer", id: "gone", values });
  });
  await page.getByRole("dialog", { name: "编辑客户" }).waitFor();
  await page.getByRole("button", { name: "保存" }).click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  expect(await page.evaluate(() => customers.saved)).toMatchObject([
    { id: "cus_1", name: "启明小学", contact: "李主任", discountRate: 85 },
  ]);
});
