/*
 * Calls draftPicture directly with text as it might be recognised in a photo, and checks which
 * texts become an order or a quote. The typed words decide between the two kinds, or leave the
 * picture as it is, which shows as null.
 */
import { expect, test, vi } from "vitest";
import { buildCatalogProducts } from "../../../../core/catalog";
import { customer } from "../../../../core/records/samples/customer";
import type { AppStore } from "../../../../state/appStore";
import { DATA } from "../../../answers/query/sampleLedger";
import { createPanel } from "../../panel";
import { createPanelView } from "../../panelView";
import type { Turn } from "../turn";
import { draftPicture } from "./draftPicture";

// The service fails on purpose, so the drafts expected below have to come from the local reading.
vi.mock("../../../../cloud/ai/aiOperations", () => ({ askAiOrderPicks: () => Promise.reject(new Error("offline")) }));

const shop = { ...DATA, customers: [customer({ name: "柚子口腔诊所" })], products: buildCatalogProducts() };
const app = () => ({ ...shop, users: [], can: () => true, canWrite: true, toast: vi.fn() }) as unknown as AppStore;

const read = (text: string, typed = "") => {
  const panel = createPanel({ app, page: () => "dashboard", go: () => {}, desktop: true, view: createPanelView() });
  return draftPicture(text, { panel, typed, question: typed, files: [], isCurrent: () => true } as unknown as Turn);
};

/**
 * Two or more blanks part the columns, while the single blank in "A5 50页" keeps that cell whole.
 * 300 × 4.50 + 500 × 1.95 gives the 2325.
 */
const TABLE = `柚子口腔诊所 印刷品需求表
品名          规格          数量        单价      金额
病历本        A5 50页       300本       4.50      1350.00
手提袋        中号          500个       1.95      975.00
合计                                              2325.00`;
const NOTE = "A4黑白复印 350张\nA3彩打 24张\n横幅 6米 一条\n电话13877778888";
const CHAT = "帮我做3块KT板 90*120的\n价签贴500个，A4黑白打印\nKT板70一平\n好的 KT板改成4块吧\n先付100";

test("a photographed list is drafted as if it had been typed", async () => {
  const order = await read(TABLE, "按图里写的开单");
  expect(order?.orderDraft).toMatchObject({ customerName: "柚子口腔诊所", total: 2325 });
  expect(order?.answer).toContain("请对着原图核对");
  expect((await read(TABLE, "报价"))?.quoteDraft?.items.map(({ qty }) => qty)).toEqual([300, 500]);
  // The banner counts by its 6 metres and not as one piece, and the line with the phone number
  // adds no item.
  expect((await read(NOTE, "帮我开单"))?.orderDraft?.items.map(({ qty }) => qty)).toEqual([350, 24, 6]);
});

test("a picture that is to be printed, or lists nothing, stays what it is", async () => {
  expect(await read(TABLE, "把这张打印两份")).toBeNull();
  expect(await read("开业大吉\n全场八折", "帮我开单")).toBeNull();
  // Both texts do list wishes, but without a table nothing is drafted until the user types
  // something.
  for (const text of [CHAT, NOTE]) expect(await read(text)).toBeNull();
  const chat = await read(CHAT, "帮我开单");
  expect([chat?.orderDraft, chat?.answer]).toEqual([undefined, expect.stringContaining("打字发给我")]);
});
