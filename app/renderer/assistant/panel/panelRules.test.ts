/*
 * Checks the rules behind the panel's smaller parts: who is offered an old conversation, which
 * files are accepted, how large the panel may grow, which questions are suggested and which drafts
 * count as open. The history tests go through openAs, which builds a fresh panel for a shop and a
 * user, so that what one panel keeps can reach the next by way of the stubbed localStorage. The
 * shop id is shared module state and is reset with the storage after a test. The other tests call
 * plain functions with hand-made values.
 */
import { afterEach, expect, test, vi } from "vitest";
import { setShopId } from "../../cloud/session";
import type { AppStore } from "../../state/appStore";
import { clipboardFiles, takeAttachments } from "./attachments";
import { createLocalHistory } from "./localHistory";
import { userMessage } from "./message";
import { holdDrafts, openOrderDrafts } from "./newConversation";
import { createPanel } from "./panel";
import { clampPanelSize, draggedSize, readPanelSize } from "./panelSize";
import { createPanelView } from "./panelView";
import { isFilledInFirst, suggestionChips } from "./suggestions";

const storage = new Map<string, string>();
vi.stubGlobal("localStorage", {
  getItem: (key: string) => storage.get(key) ?? null,
  setItem: (key: string, text: string) => void storage.set(key, text),
  removeItem: (key: string) => void storage.delete(key),
});
afterEach(() => {
  storage.clear();
  setShopId();
});

/** The panel as that user finds it in that shop. */
function openAs(shopId: string, userId: string) {
  setShopId(shopId);
  const app = () => ({ currentUser: { id: userId } }) as AppStore;
  const panel = createPanel({ app, page: () => "dashboard", go: () => {}, desktop: true, view: createPanelView() });
  const history = createLocalHistory(panel);
  history.open();
  return { ...panel, history, offered: () => history.state.offer.map(({ text }) => text) };
}

test("a conversation is offered to the one who had it, in the shop where it took place", () => {
  const owner = openAs("shop_1", "owner");
  owner.conversation.add(userMessage("本月利润多少"));
  owner.history.keep();
  expect(openAs("shop_1", "clerk").offered()).toEqual([]);
  expect(openAs("shop_2", "owner").offered()).toEqual([]);
  const again = openAs("shop_1", "owner");
  // The first text offered is the assistant's, as the roles below show, so slice(1) leaves the
  // user's question.
  expect(again.offered().slice(1)).toEqual(["本月利润多少"]);

  again.history.resume();
  expect(again.conversation.state.messages.map(({ role }) => role)).toEqual(["assistant", "user"]);
  again.history.forget();
  expect([openAs("shop_1", "owner").offered(), storage.size]).toEqual([[], 0]);
});

test("what comes after a shop switch stays with the shop where it was asked; without a shop nothing is kept", () => {
  const panel = openAs("shop_1", "owner");
  setShopId("shop_2");
  panel.conversation.add(userMessage("旧店的问题"));
  panel.history.keep();
  expect(openAs("shop_2", "owner").offered()).toEqual([]);
  storage.clear();
  const local = openAs("", "admin");
  local.conversation.add(userMessage("你好"));
  local.history.keep();
  expect(storage.size).toBe(0);
});

const MB = 1024 * 1024;
function file(name: string, size = 1, type = ""): File {
  const made = new File(["x"], name, { type, lastModified: 1 });
  // Shadows the size File would compute from its one byte, so a 70 MB drawing costs no memory.
  // With lastModified fixed, two calls with the same arguments agree in name, size, type and time.
  Object.defineProperty(made, "size", { value: size });
  return made;
}

// The columns are what waits, what is added, how many files wait afterwards and what the user is
// told. The size limit depends on the kind: a picture of 25 MB is refused, while a drawing of 70
// MB passes without a word. The refusal names three files and then gives the total of 5.
test.each([
  [
    "six at once",
    [],
    [1, 2, 3, 4, 5, 6].map((number) => file(`${number}.pdf`)),
    5,
    { text: "一次最多 5 个文件，还有 1 个请分两次发", isRefusal: false },
  ],
  ["the same once more", [file("a.pdf")], [file("a.pdf")], 1, { text: "1 个重复文件已跳过", isRefusal: false }],
  [
    "unknown and large ones",
    [],
    [file("a.zip"), file("b.exe"), file("c.png", 25 * MB), file("d.mp4"), file("e.docx", 31 * MB)],
    0,
    { text: "已忽略：a.zip（格式不支持）、b.exe（格式不支持）、c.png（超过 20MB） 等 5 个", isRefusal: true },
  ],
  ["a large drawing", [], [file("a.dwg", 70 * MB)], 1, undefined],
])("of files that are added, the fitting ones wait: %s", (_, waiting, added, kept, told) => {
  const intake = takeAttachments(waiting, added);
  expect([intake.attachments.length, intake.told]).toEqual([kept, told]);
});

test("the panel keeps within the window, and grows to the left and upwards", () => {
  const view = { innerWidth: 1280, innerHeight: 800, matchMedia: () => ({ matches: false }) };
  vi.stubGlobal("window", view);
  expect(clampPanelSize({ w: 2000, h: 2000 })).toEqual({ w: 1256, h: 768 });
  const from = { x: 500, y: 500 };
  const to = { x: 450, y: 470 };
  // The pointer went 50 to the left and 30 up, so from minus to is positive and the panel grows by
  // as much; with axis x the height stays.
  expect(draggedSize({ w: 400, h: 600 }, from, to, "both")).toEqual({ w: 450, h: 630 });
  expect(draggedSize({ w: 400, h: 600 }, from, to, "x")).toEqual({ w: 450, h: 600 });
  vi.stubGlobal("window", { ...view, innerWidth: 300, innerHeight: 300 });
  // Here the least size wins over the window: 300 - 24 = 276 lies below 280, so the upper bound is
  // raised to 280, and the height stops at 320, although the window is 300 high.
  expect(clampPanelSize({ w: 100, h: 900 })).toEqual({ w: 280, h: 320 });
  // A width stored as text does not count as a number, and one unusable side discards the whole
  // size.
  storage.set("velmora.assistant.size", '{"w":"400","h":600}');
  expect(readPanelSize()).toBeNull();
});

test("at most four questions are offered, none twice, those for the service's tasks first", () => {
  const help = { ofPage: () => ["怎么开单？", "怎么挂账？", "怎么打印？"], general: ["客人赊账怎么记"] };
  const chips = (hasTasks: boolean, ...offered: string[]) =>
    suggestionChips(help, { page: "new", desktop: true, hasTasks, offered: new Set(offered), isAnswered: () => true });
  expect(chips(false)).toEqual(["怎么开单？", "怎么挂账？", "本月未结的单据", "今天收了多少钱"]);
  // The page gives its first two questions. One that was offered before drops out, and 怎么打印？ does
  // not move up for it.
  expect(chips(false, "怎么挂账？")).toEqual(["怎么开单？", "本月未结的单据", "今天收了多少钱"]);
  expect(chips(true)).toEqual([
    "把 9 月的单据导出成 Excel",
    "哪些客户欠款超过 5000？把名单导出来",
    "怎么开单？",
    "怎么挂账？",
  ]);
  expect(["本月未结的单据", "怎么开单？"].map(isFilledInFirst)).toEqual([true, false]);
});

test("a new conversation asks before a plan is lost whose forms are still open", () => {
  const plan = { steps: [], questions: [] };
  const drafts = (status: "ready" | "applied") => [{ stepId: "1", label: "", fields: [], status }];
  const views = [
    { plan },
    { plan, generated: true, drafts: drafts("ready") },
    { plan, generated: true, drafts: drafts("applied") },
  ];
  const asks = views.map((agent) => holdDrafts([{ ...userMessage(""), answer: { agent } } as never]));
  expect(asks).toEqual([true, true, false]);
});

test("an order gives way to what it was corrected to, and not to the next customer's", () => {
  const drafted = ["a", "b", "a"].map((id) => ({ ...userMessage(""), answer: { orderDraft: { id } } }) as never);
  // The later a replaces the first, while b is another order and stays: b and the second a are
  // left, in that order.
  expect([...openOrderDrafts(drafted)]).toEqual(drafted.slice(1));
});

test.each([
  ["a screenshot", "", 1],
  ["a picture with its address", "https://example.com/kt.png", 1],
  ["cells of a sheet, which bring a picture of themselves", "启明小学\tA4\t10份", 0],
])("%s is pasted as what it is", (_, text, files) => {
  const picture = new File(["x"], "image.png", { type: "image/png" });
  // getData gives the same text whatever type is asked for, so the text alone separates the rows:
  // tabs mark cells, an address does not.
  const clipboard = { files: [picture], items: [], getData: () => text } as unknown as DataTransfer;
  expect(clipboardFiles(clipboard, [])).toHaveLength(files);
});
