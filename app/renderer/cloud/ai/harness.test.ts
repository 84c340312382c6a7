/*
 * Runs the client for the assistant's tasks against a test service and checks what it does when a
 * stream breaks, is refused, stalls or is stopped. openWindow signs in, opens a session and
 * returns an ask that collects the types of its events; attempts reads back what reached the
 * service, so retries can be counted. One service serves the whole file, and playHarness is called
 * on it before each test. Two tests replace fetch to feed their own bytes, and the last ones cover
 * past conversations, approvals and receipts.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { prepareWindow, signIn } from "../../../../tests/support/device";
import { serviceForFile } from "../../../../tests/support/fileService";
import { DEMO_ACCOUNTS } from "../../../../tools/service/seed";
import type { ActionReceipt } from "./actionReceipts";

const service = await serviceForFile();
beforeEach(() => service.playHarness());

/**
 * Compared as a whole list, so an event that is lost, doubled or out of order fails the test.
 */
const SAMPLE = ["phase", "say", "tool_start", "tool_end", "token", "token", "done"];

async function openWindow() {
  prepareWindow(service.url);
  await signIn(DEMO_ACCOUNTS.neighbour);
  const harness = { ...(await import("./harness")), ...(await import("./harnessStream")) };
  const sessionId = await harness.createHarnessSession();
  const events: string[] = [];
  const ask = (signal?: AbortSignal) =>
    harness.askHarnessStream(
      { sessionId, question: "本月多少单？", page: "orders" },
      { signal, onEvent: ({ type }) => events.push(type) },
    );
  return { ...harness, ask, events };
}

/**
 * Each request as its path behind /ai/harness/ and the last event id it sent: "message/stream 4"
 * resumes behind event 4, and "message" is the request without a stream. The trim removes the
 * blank that a missing id leaves.
 */
const attempts = () =>
  service
    .requests()
    .filter(({ path }) => path.startsWith("/ai/harness/message"))
    .map(({ path, headers }) => `${path.slice("/ai/harness/".length)} ${headers["last-event-id"] ?? ""}`.trim());

describe("a streamed task", () => {
  test("tells its progress and gives the result", async () => {
    const { ask, events } = await openWindow();
    // The sign-in's tokens are already expired when the task is asked for, and the answer must
    // come all the same, with no event doubled.
    service.expireTokens();
    expect(await ask()).toMatchObject({ answer: "本月共 3 张单据。" });
    expect(events).toEqual(SAMPLE);
    expect(service.requests({ path: "/ai/harness/message/stream" }).at(-1)?.body).toMatchObject({
      question: "本月多少单？",
      clientSpan: { edition: "cloud", reconnected: false },
    });
  });

  test("is resumed behind the last event when the connection breaks", async () => {
    const { ask, events } = await openWindow();
    // Four of the seven events arrive before the break. The second request names the 4, and both
    // parts together must give the full list.
    service.cutStream({ after: 4 });
    expect(await ask()).toMatchObject({ answer: "本月共 3 张单据。" });
    expect(events).toEqual(SAMPLE);
    expect(attempts()).toEqual(["message/stream", "message/stream 4"]);
  });

  test("is resumed only once", async () => {
    const { ask } = await openWindow();
    // The error is event 2 and no refusal, so the client resumes behind it once. The second
    // failure is final and is reported as stream_broken, not under the service's own code.
    service.playHarness({ events: [{ type: "phase" }, { type: "error", code: "failed", message: "出错了" }] });
    await expect(ask()).rejects.toMatchObject({
      code: "stream_broken",
      message: "连接中断了，这次没跑完；请点「重试」",
    });
    expect(attempts()).toEqual(["message/stream", "message/stream 2"]);
  });

  test("is asked for again without a stream when nothing had come", async () => {
    const { ask, events } = await openWindow();
    // With no event received there is nothing to resume behind. The plain request takes over, and
    // its answer appears as a single done.
    service.cutStream({ after: 0 });
    expect(await ask()).toMatchObject({ answer: "本月共 3 张单据。" });
    expect([events, attempts()]).toEqual([["done"], ["message/stream", "message"]]);
  });

  test.each([
    ["when it is opened", () => service.answerNext({ path: "/ai/harness/message/stream", ...REFUSAL })],
    [
      "after numbered events",
      () =>
        service.playHarness({ events: [{ type: "phase" }, { type: "error", code: "harness_busy", message: "忙" }] }),
    ],
    [
      "when it is resumed",
      () => {
        // The cut comes after two of three events, so the refusal is met only in the resumed
        // stream.
        service.cutStream({ after: 2 });
        service.playHarness({ events: [{ type: "phase" }, { type: "say" }, { type: "error", code: "harness_busy" }] });
      },
    ],
  ])("refused for good %s is not tried again", async (_, refuse) => {
    const { ask } = await openWindow();
    refuse();
    await expect(ask()).rejects.toMatchObject({ name: "HarnessRequestError", code: "harness_busy" });
    // Whole entries are compared, so "message/stream" doesn't count; what must not appear is the
    // request without a stream.
    expect(attempts()).not.toContain("message");
  });
  // Read when a refuse function runs, long after the describe body has finished, so it may stand
  // below the table that uses it.
  const REFUSAL = { status: 409, body: { error: "harness_busy", message: "忙" } };

  test("stops at once, also while it is asked for without a stream", async () => {
    const { ask } = await openWindow();
    service.cutStream({ after: 0 });
    // The cut stream forces the plain request, and the delay keeps that one open long enough to be
    // stopped.
    service.answerNext({ path: "/ai/harness/message", delayMs: 5_000 });
    const stop = new AbortController();
    // The expectation is attached before the stop, so the rejection has a handler when it comes.
    const failure = expect(ask(stop.signal)).rejects.toMatchObject({ code: "aborted", message: "已停止这次任务" });
    await vi.waitFor(() => expect(attempts()).toEqual(["message/stream", "message"]));
    stop.abort();
    await failure;
  });

  test("gives up after 90 seconds without data", async () => {
    const { ask, events } = await openWindow();
    service.playHarness({ paceMs: 400 });
    // setImmediate stays real. The loop below needs it to let the network go on until the first
    // event is in; only then does the clock jump.
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    const failure = expect(ask()).rejects.toMatchObject({ code: "stream_timeout" });
    while (events.length === 0) await new Promise(setImmediate);
    await vi.advanceTimersByTimeAsync(90_000);
    await failure;
  });

  test("ends with the sign-in", async () => {
    const { ask, events } = await openWindow();
    const { clearTokens } = await import("../session");
    service.playHarness({ paceMs: 20 });
    const failure = expect(ask()).rejects.toMatchObject({ code: "aborted" });
    // Looks every millisecond while events come about 20 ms apart, so the tokens are cleared
    // before the second one. The count at the end shows that nothing is delivered after the
    // sign-in has ended.
    await vi.waitFor(() => expect(events).toHaveLength(1), { interval: 1 });
    clearTokens();
    await failure;
    expect(events).toHaveLength(1);
  });
});

test("an event may lie in pieces, on several lines and between others", async () => {
  const { ask, events } = await openWindow();
  // Holds a comment, both kinds of line ends, one JSON text spread over two data lines, and data
  // that is no JSON and must be skipped.
  const text =
    ': ping\r\n\r\nevent: x\ndata: {"type":\r\ndata: "say","text":"报价"}\r\n\r\ndata: none\n\ndata: {"type":"done","result":{"answer":"好"}}\n\n';
  const bytes = new TextEncoder().encode(text);
  const body = new ReadableStream({
    start(stream) {
      // Single bytes split the line ends and the characters of 报价, so the reader has to carry
      // unfinished pieces over from one chunk to the next.
      for (const byte of bytes) stream.enqueue(Uint8Array.of(byte));
      stream.close();
    },
  });
  vi.stubGlobal("fetch", async () => new Response(body));
  expect(await ask()).toMatchObject({ answer: "好" });
  expect(events).toEqual(["say", "done"]);
});

test("an event without an end breaks the stream before the window has to hold all of it", async () => {
  const { ask } = await openWindow();
  let pieces = 0;
  const piece = new TextEncoder().encode("x".repeat(1_000_000));
  const endless = () =>
    new ReadableStream({
      // pull is called when the reader has room for more, so the count follows how much is taken
      // in, one million bytes at a time.
      pull: (stream) => {
        pieces += 1;
        stream.enqueue(piece);
      },
    });
  // Only the stream is endless; a plain request gets an empty object, so falling back to it ends
  // too.
  vi.stubGlobal("fetch", async (url: string) =>
    url.endsWith("/stream") ? new Response(endless()) : new Response("{}"),
  );
  await ask().catch(() => {});
  // The count runs over all streams that ask opened, so retries must fit into the 30 million bytes
  // as well.
  expect(pieces).toBeLessThan(30);
});

test("earlier conversations are asked for within the service's bounds", async () => {
  const { listHarnessApprovals, listHarnessSessions } = await openWindow();
  // Page and size are moved to the nearest bound. The search text loses its outer blanks, each
  // inner run shrinks to one, and 40 characters remain: 报价, a blank and 37 of the 60.
  await listHarnessSessions({ page: 0, pageSize: 50, q: `  报价   ${"长".repeat(60)}` });
  await listHarnessApprovals();
  const [sessions, approvals] = service.requests().slice(-2);
  expect(Object.fromEntries(new URLSearchParams(sessions?.query))).toEqual({
    page: "1",
    pageSize: "20",
    q: `报价 ${"长".repeat(37)}`,
  });
  expect(approvals?.query).toBe("");
  service.answerNext({ path: "/ai/harness/sessions", status: 500 });
  expect(await listHarnessSessions()).toBeNull();
});

test("only what the service no longer has counts as gone", async () => {
  const { fetchHarnessSession, deleteHarnessSession, createHarnessSession } = await openWindow();
  const id = await createHarnessSession();
  // One failure each for the fetch and the delete below. Both must reject, because null or false
  // would claim that the session is gone.
  service.answerNext({ path: "/ai/harness/sessions/*", status: 503, times: 2 });
  await expect(fetchHarnessSession(id)).rejects.toMatchObject({ status: 503 });
  await expect(deleteHarnessSession(id)).rejects.toMatchObject({ status: 503 });
  expect(await fetchHarnessSession(id)).toMatchObject({ id, transcript: [] });
  // The calls run one after the other: the first deletes the session, and the second finds
  // nothing.
  expect([await deleteHarnessSession(id), await deleteHarnessSession(id)]).toEqual([true, false]);
  expect(await fetchHarnessSession(id)).toBeNull();
});

test("receipts name nothing but the action and its end", async () => {
  const { sanitizeActionReceipts } = await import("./actionReceipts");
  const receipt: ActionReceipt = { actionId: "a1", type: "filter", status: "done", ms: 12, page: "orders" };
  // Trimmed, cut to 40 characters, capped at 60,000 ms and stripped of the unknown member, it is
  // still kept.
  const odd = { ...receipt, actionId: " a2 ", detail: "详".repeat(60), ms: 70_000.4, customer: "晨光" };
  // Dropped altogether: no object, a blank id, an empty reason, and a page name that plain objects
  // merely inherit.
  const invalid = [null, { ...receipt, actionId: " " }, { ...receipt, reason: "" }, { ...receipt, page: "toString" }];
  expect(sanitizeActionReceipts([...invalid, receipt, odd])).toEqual([
    receipt,
    { ...receipt, actionId: "a2", detail: "详".repeat(40), ms: 60_000 },
  ]);
  // The same receipt 30 times isn't merged into one; the list is cut to 20.
  expect(sanitizeActionReceipts(Array(30).fill(receipt))).toHaveLength(20);
});
