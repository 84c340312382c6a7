import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { newComputer, prepareWindow } from "../../../../tests/support/device";

const PREFIX = "velmora.quoteCalc.metrics.";

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"] });
});
afterEach(() => {
  vi.useRealTimers();
});

async function openWindow(computer = newComputer()) {
  prepareWindow("http://127.0.0.1:9/api", computer);
  return {
    ...(await import("../../cloud/extractMetrics")),
    ...(await import("../../cloud/calcMetrics")),
    ...(await import("../../cloud/session")),
    ...(await import("./pilotMetrics")),
  };
}

const at = (time: string) => vi.setSystemTime(`2025-03-01T${time}:00`);
const READ = { ok: true, source: { channel: "pdf-text", elapsedMs: 900 }, extract: { usage: { promptTokens: 150 } } };

test("the time to a take-over counts from the latest reading that succeeded, unless there was a break", async () => {
  const window = await openWindow();
  at("10:00");
  window.recordExtractResult(READ);
  at("10:05");
  window.recordExtractResult(READ);
  window.recordExtractResult({ ok: false, failure: { code: "bad_output" } });
  at("10:20");
  window.recordExtractConfirm({ channel: "pdf-text", correctedFields: 2 });
  window.recordExtractConfirm({ channel: "pdf-text", correctedFields: 0 });
  window.recordExtractResult(READ);
  at("10:51");
  window.recordExtractConfirm({ channel: "pdf-text", correctedFields: 0 });

  const { extract, ...shares } = window.summarizePilotMetrics();
  expect(extract).toMatchObject({
    avgConfirmMs: 15 * 60_000,
    avgElapsedMs: 675,
    confirmTotal: 3,
    byChannel: { text: 3, ocr: 0, vision: 0, unknown: 1 },
    failures: { bad_output: 1 },
  });
  expect(shares).toMatchObject({ extractSuccessRate: 0.75, correctionRateOk: false, estimatedCostYuan: 0.0005 });
});

test("each shop has its own newest 200 results, also after the program was closed", async () => {
  const computer = newComputer();
  computer.device.write(`${PREFIX}shop_b`, JSON.stringify([{ at: 1, result: "ok" }, { at: 2, result: "?" }, null]));
  computer.device.write(`${PREFIX}shop_c`, "{");
  const before = await openWindow(computer);
  before.setShopId("shop_a");
  before.recordQuoteCalcResult("version_mismatch");
  for (let count = 0; count < 200; count++) before.recordQuoteCalcResult(count % 2 ? "total_mismatch" : "failed");

  const { summarizeQuoteCalcMetrics, setShopId } = await openWindow(computer);
  setShopId("shop_a");
  expect(summarizeQuoteCalcMetrics()).toMatchObject({ total: 200, versionMismatch: 0, mismatch: 100, failed: 100 });
  setShopId("shop_b");
  expect(summarizeQuoteCalcMetrics()).toMatchObject({ total: 1, ok: 1 });
  setShopId("shop_c");
  expect(summarizeQuoteCalcMetrics().total).toBe(0);
});

test("a line that was added or removed is one correction, else each of its fields", async () => {
  const { countCorrectedFields } = await openWindow();
  const line = { name: "海报", spec: "A3", qty: 2, price: 5 };
  const read = { customerName: "蓝天设计院", items: [line, line] };
  expect(countCorrectedFields(read, { ...read, customerName: " 蓝天设计院 ", deliveryText: "" })).toBe(0);
  expect(countCorrectedFields(read, { ...read, items: [line] })).toBe(1);
  expect(
    countCorrectedFields(read, { customerName: "", deliveryText: "明天", items: [{ ...line, qty: 3 }, line] }),
  ).toBe(3);
});

test("shares and times are read out in short", async () => {
  const { formatElapsedMs, formatRatioPercent } = await openWindow();
  expect([0.15, 0.125].map(formatRatioPercent)).toEqual(["15%", "12.5%"]);
  expect([null, 850, 1234].map(formatElapsedMs)).toEqual(["—", "850 毫秒", "1.2 秒"]);
});
