import { expect, test } from "vitest";
import { prepareWindow, signIn } from "../../../../../tests/support/device";
import { serviceForFile } from "../../../../../tests/support/fileService";
import { DEMO_ACCOUNTS } from "../../../../../tools/service/seed";
import { customer } from "../../../core/records/samples/customer";

const service = await serviceForFile();

test("the service agrees with the window's prices, and a book published meanwhile is noticed", async () => {
  prepareWindow(service.url);
  const { fetchActivePriceBook, publishPriceBook } = await import("../../../cloud/serverOperations");
  const { summarizeQuoteCalcMetrics } = await import("../../../cloud/calcMetrics");
  const { activeRules, calculateJob, chooseRule, openCalculator } = await import("./calculation");
  const { recordCalculation } = await import("./recordCalculation");
  await signIn(DEMO_ACCOUNTS.neighbour);

  const version = await fetchActivePriceBook();
  const regular = customer({ discountRate: 85 });
  const jobs = activeRules(version.book).map((rule) => {
    const form = chooseRule(openCalculator(version.book), rule, version.book);
    const filled = { ...form, customerId: regular.id, qty: "120", width: "841", height: "594", rushId: "today" };
    const job = calculateJob(filled, version, { customers: [regular], products: [], showsCost: false });
    if ("fault" in job) throw new Error(job.fault);
    return job;
  });
  for (const job of jobs) expect(await recordCalculation(job)).toBeUndefined();

  const [job] = jobs;
  if (!job) throw new Error("no job");
  const wrong = { ...job, result: { ...job.result, totalCents: job.result.totalCents + 10 } };
  expect(await recordCalculation(wrong)).toEqual({
    message: expect.stringMatching(/^算价记录失败：金额/),
    isOutdated: false,
  });
  await publishPriceBook({ name: "夏季", effectiveFrom: "", data: version.book });
  expect(await recordCalculation(job)).toEqual({
    message: "算价记录失败：价目表已更新，请重新打开算价",
    isOutdated: true,
  });
  service.answerNext({ path: "/price-books/calc-logs", drop: "before" });
  expect(await recordCalculation(job)).toBeDefined();
  expect(summarizeQuoteCalcMetrics()).toMatchObject({
    ok: jobs.length,
    versionMismatch: 1,
    totalMismatch: 1,
    failed: 1,
  });
});
