/*
 * Signs in to a test service and sends it documents to extract, covering text, a picture, a bare
 * note and an empty question. The questions go to the same shop, so the repeated one counts as
 * asked before.
 */
import { expect, test } from "vitest";
import { DEMO_ACCOUNTS } from "./seed";
import { serviceForTest, signIn } from "./testClient";

test("a document is read by rule, and known when it comes again", async () => {
  const ask = await signIn(await serviceForTest(), DEMO_ACCOUNTS.neighbour);
  const read = async (question: object) => (await ask("POST /ai/order-extract", question)).body;
  const text =
    "客 户：晨光 设计院\n交期：2025-06-03 09:30\n海报 | | 2 张 |\nKT板 | 5mm | 1.5 平米 | 45.00\n合计：255.60 元";
  // The single blanks between Chinese characters vanish before reading, and the empty second cell
  // of the poster line gives the spec "".
  const answer = await read({ text, brief: true });
  expect(answer).toMatchObject({
    customer: { name: "晨光设计院" },
    order: { deliveryAt: "2025-06-03 09:30" },
    items: [
      { name: "海报", spec: "", qty: 2, unit: "张", unitPriceCents: null },
      { name: "KT板", spec: "5mm", qty: 1.5, unit: "平米", unitPriceCents: 4500 },
    ],
    totals: { amountCents: 25560 },
    cached: false,
    brief: { requirements: [] },
  });
  // The whole body is the key, so "brief" must be repeated too.
  expect(await read({ text, brief: true })).toEqual({ ...answer, cached: true });
  expect(await read({ image: "data:" })).toMatchObject({ items: [{ name: "海报" }], source: "image", cached: false });
  expect((await read({ note: "彩色打印 20 份；胶装 3本" })).items).toMatchObject([
    { name: "彩色打印", qty: 20, unit: "份" },
    { name: "胶装", qty: 3 },
  ]);
  expect((await ask("POST /ai/order-extract", {})).status).toBe(400);
});
