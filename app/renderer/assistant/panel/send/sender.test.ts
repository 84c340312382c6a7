/*
 * Drives the sender through a real panel and conversation, with the answering step under the
 * test's control. openPanel puts that step at the end of the road; it parks each turn that reaches
 * it in asked, where the test later answers it or lets it fail. This makes it possible to stop,
 * leave or press again while a question is still running. What the tests compare is mostly the
 * conversation's state: its messages, the input, the files beside it and the work in progress.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { AppStore } from "../../../state/appStore";
import { replyWith } from "../../answers/aiAnswers";
import { createPanel } from "../panel";
import { createPanelView } from "../panelView";
import { give, reveal } from "./answer";
import { createSender } from "./sender";
import { readDesignFile } from "./steps/readDesignFile";
import type { Step, Turn } from "./turn";

const picture = new File(["x"], "门头.png", { type: "image/png" });

/** A panel whose answers come when the test says so. */
function openPanel(...before: Step[]) {
  const toast = vi.fn();
  const panel = createPanel({
    app: () => ({ toast }) as unknown as AppStore,
    page: () => "dashboard",
    go: () => {},
    desktop: true,
    view: createPanelView(),
  });
  const asked: { turn: Turn; answer(text: string): void; fail(error: Error): void }[] = [];
  const ask: Step = (turn) =>
    new Promise((resolve, reject) => {
      // A turn that is no longer current resolves to false and shows nothing, as a real step must
      // behave; one that is current shows its answer through give and resolves to true.
      asked.push({ turn, answer: (text) => resolve(turn.isCurrent() && give(turn, replyWith(text))), fail: reject });
    });
  const sender = createSender(panel, [...before, ask]);
  const { conversation } = panel;
  // Leaves out the message that a conversation begins with.
  const texts = () => conversation.state.messages.slice(1).map(({ text }) => text);
  return { ...panel, sender, asked, texts, isBusy: () => conversation.state.work !== null };
}

/**
 * Lets the waiting promise callbacks run first. It is needed when other steps stand before ask,
 * because send awaits them one by one. Without such steps ask is reached synchronously, so
 * asked[0] is there as soon as the question is sent.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));

beforeEach(() => void vi.spyOn(console, "error").mockImplementation(() => {}));

test("a question goes down the road until somebody answers, and takes what is typed only when it was typed", async () => {
  const notes: string[] = [];
  const note =
    (name: string, isAnswer: boolean): Step =>
    ({ question }) =>
      isAnswer || !notes.push(`${name}: ${question}`);
  const { conversation, sender, asked, texts } = openPanel(note("first", false), note("second", false));
  conversation.set({ input: " 本月未结的单据 ", attachments: [picture] });

  const chip = sender.ask("今天收了多少钱");
  await settled();
  asked[0]?.answer("收了 5 元。");
  await chip;
  expect(conversation.state).toMatchObject({ input: " 本月未结的单据 ", attachments: [picture] });

  const typed = sender.sendInput();
  // Read before anything is awaited: the input is emptied in the same tick as the press.
  expect(conversation.state).toMatchObject({ input: "", attachments: [] });
  await settled();
  asked[1]?.answer("3 条。");
  await typed;
  expect(asked.map(({ turn }) => [turn.question, turn.files])).toEqual([
    ["今天收了多少钱", []],
    ["本月未结的单据", [picture]],
  ]);
  expect(notes).toHaveLength(4);
  expect(texts()).toEqual(["今天收了多少钱", "收了 5 元。", "本月未结的单据", "3 条。"]);
});

test("a double press sends once, and nothing is sent without a word or a file", async () => {
  const { conversation, sender, asked, texts } = openPanel();
  await sender.sendInput();
  conversation.set({ input: "你好" });
  sender.sendInput();
  conversation.set({ input: "再见" });
  sender.sendInput();
  sender.ask("本月支出合计");
  expect([asked.length, texts(), conversation.state.input]).toEqual([1, ["你好"], "再见"]);
});

test("files without a word are asked about, but no word is put into the user's mouth", () => {
  const { conversation, sender, asked, texts } = openPanel();
  conversation.set({ attachments: [picture] });
  sender.sendInput();
  expect([texts(), asked[0]?.turn.typed]).toEqual([["帮我看看这个文件"], ""]);
  conversation.stop();
  // The retry holds the empty text that was typed, not the default question shown; asked again, it
  // gets the default anew.
  expect(conversation.state.messages.at(-1)?.retry).toEqual({ question: "", files: [picture] });
});

test("a stopped answer never appears, frees the panel at once and leaves the next one alone", async () => {
  const { conversation, sender, asked, texts, isBusy } = openPanel();
  const first = sender.ask("上个月利润多少");
  conversation.stop();
  expect([isBusy(), asked[0]?.turn.signal.aborted]).toEqual([false, true]);
  const second = sender.ask("今天收了多少钱");
  // The first answer comes late, while the second question runs. Ending the old work must not end
  // the new one, so the panel stays busy.
  asked[0]?.answer("很多。");
  await first;
  expect(isBusy()).toBe(true);
  asked[1]?.answer("5 元。");
  await second;
  expect(texts()).toEqual(["上个月利润多少", "已停止这次回答。", "今天收了多少钱", "5 元。"]);
});

test.each([
  ["a new conversation", (panel: ReturnType<typeof openPanel>) => panel.conversation.restart()],
  ["another shop or user", (panel: ReturnType<typeof openPanel>) => panel.conversation.abandon()],
])("nothing that still runs lands in %s", async (_, leave) => {
  const panel = openPanel();
  const failing = panel.sender.ask("上个月利润多少");
  leave(panel);
  panel.asked[0]?.turn.tell("正在查资料…");
  // An error after leaving is dropped before it becomes a message, just as the progress text above
  // is ignored.
  panel.asked[0]?.fail(new Error("断线"));
  await failing;
  expect([panel.texts(), panel.conversation.state.progress, panel.isBusy()]).toEqual([[], "", false]);
});

test("a failed question can be asked again in its place, with its files", async () => {
  const { conversation, sender, asked, texts } = openPanel();
  const first = sender.ask("这是什么", { files: [picture] });
  asked[0]?.fail(new Error("文件损坏"));
  await first;
  const [, question, failure] = conversation.state.messages;
  expect(failure?.text).toBe("文件没读成：文件损坏");
  conversation.set({ input: "正在写的" });

  const again = sender.retry(failure as NonNullable<typeof failure>);
  asked[1]?.answer("一块门头。");
  await again;
  expect(texts()).toEqual(["这是什么", "一块门头。"]);
  // The empty objects match any message, but the array fixes the count at three: the opening
  // message, the same question as before, and the answer where the failure stood.
  expect(conversation.state).toMatchObject({ input: "正在写的", messages: [{}, question, {}] });
  expect(asked[1]?.turn.files).toEqual([picture]);
});

test("while records are written no new conversation begins", () => {
  const { conversation } = openPanel();
  const writing = conversation.begin({ isWriting: true });
  expect([conversation.restart(), conversation.stop(), conversation.begin()]).toEqual([false, false, null]);
  conversation.end(writing as object);
  expect(conversation.restart()).toBe(true);
});

test("a long answer appears bit by bit; stopped in the middle, the rest of it goes", async () => {
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  // 24 characters is the shortest text that is revealed in pieces. At 6 characters a step it shows
  // 6, 12 and 18 before the whole. The matchMedia stub matters too, since reveal gives the answer
  // at once where that function is missing.
  const text = "好".repeat(24);
  const answer: Step = (turn) => reveal(turn, replyWith(text));
  const { conversation, sender, texts } = openPanel(answer);
  const seen = new Set<string>();
  conversation.subscribe(() => seen.add(texts().at(-1) ?? ""));
  await sender.ask("好吗");
  expect([seen.has("好".repeat(6)), texts().at(-1)]).toEqual([true, text]);

  const second = sender.ask("真的吗");
  await settled();
  conversation.stop();
  await second;
  expect(texts()).toEqual(["好吗", text, "真的吗", "已停止这次回答。"]);
  vi.unstubAllGlobals();
});

test("files that are read one at a time are sent one after another, and none is lost", async () => {
  const { conversation, sender, asked, texts } = openPanel(readDesignFile);
  const [drawing, plan] = [new File(["AC1032"], "平面图.dwg"), new File(["AC1032"], "立面图.dwg")];
  conversation.set({ input: "打印多少钱", attachments: [drawing, picture, plan] });
  await sender.sendInput();
  // The first press handles the drawing and hands back the other two files with the question. The
  // second takes the other drawing, past the picture in front of it, and the third finds no
  // drawing left, so the picture reaches ask.
  expect(conversation.state).toMatchObject({ input: "打印多少钱", attachments: [picture, plan] });
  await sender.sendInput();
  expect(conversation.state.attachments).toEqual([picture]);
  expect(texts().filter((text) => text.includes("导出 PDF"))).toHaveLength(2);
  void sender.sendInput();
  await settled();
  expect(asked[0]?.turn).toMatchObject({ question: "打印多少钱", files: [picture] });
});
