import { isPlainObject } from "../../core/basics/values";
import { API_BASE, BUILD_EDITION, IS_LOCAL_EDITION } from "../../core/edition";
import { replaceToken } from "../client";
import { isSuccess, requestHeaders, toError } from "../exchange";
import { assertSession, currentSession, getAccessToken } from "../session";
import { askHarness, type HarnessRequest } from "./harness";
import type { HarnessResult } from "./harnessAnswers";
import { type HarnessEvent, readHarnessEvent } from "./harnessEvents";

// A task of the assistant, told as a stream of events while it runs.

const HARNESS_STREAM_IDLE_MS = 90_000;

/** No event is that long: its end was lost, and looking for it would take ever longer. */
const LONGEST_EVENT = 20_000_000;

/** What the caller has to be told at once: neither resuming nor asking again would help. */
const FINAL_CODES = new Set([
  "harness_throttled",
  "harness_busy",
  "harness_disabled",
  "session_expired",
  "resume_expired",
  "unauthorized",
  "edition_not_allowed",
  "clarify_expired",
  "clarify_used",
  "clarify_invalid",
]);

export class HarnessRequestError extends Error {
  override readonly name = "HarnessRequestError";

  constructor(
    /** HTTP status; 0 when the failure is none of HTTP's. */
    readonly status: number,
    readonly code: string,
    message: string,
  ) {
    super(message);
  }
}

type Callbacks = {
  onEvent: (event: HarnessEvent) => void;
  signal?: AbortSignal;
};

/**
 * Runs a task and hands over its events as they come. A stream that breaks is resumed once behind the last event
 * received; where there is nothing to resume, the task is asked for again without a stream.
 */
export async function askHarnessStream(
  request: HarnessRequest,
  { onEvent, signal }: Callbacks,
): Promise<HarnessResult> {
  if (IS_LOCAL_EDITION) throw new HarnessRequestError(0, "edition_not_allowed", "当前版本为本地版，不连接云端");
  const session = currentSession();
  const exchange = new AbortController();
  const abort = () => exchange.abort();
  let lastSeq = 0;
  let timedOut = false;
  let idleTimer: ReturnType<typeof setTimeout> | undefined;

  const restartIdleTimer = () => {
    clearTimeout(idleTimer);
    idleTimer = setTimeout(() => {
      timedOut = true;
      abort();
    }, HARNESS_STREAM_IDLE_MS);
  };

  const play = async (reconnected: boolean): Promise<HarnessResult> => {
    // The service adds up how long a question took; here it leaves without delay.
    const clientSpan = { submitMs: 0, edition: BUILD_EDITION, reconnected };
    const body = await openHarnessStream({ ...request, clientSpan }, lastSeq, exchange.signal);
    for await (const raw of readEvents(body, restartIdleTimer)) {
      assertSession(session);
      if (typeof raw.seq === "number") lastSeq = raw.seq;
      if (raw.type === "error") throw new HarnessRequestError(0, String(raw.code), String(raw.message));
      const event = readHarnessEvent(raw);
      if (event) onEvent(event);
      if (event?.type === "done") return event.result;
    }
    throw new HarnessRequestError(0, "stream_broken", "连接中断了，这次没跑完");
  };

  /** Throws what ends the task for good; any other failure is worth another attempt. */
  const rethrowFinal = (error: unknown) => {
    if (signal?.aborted || session !== currentSession()) {
      throw new HarnessRequestError(0, "aborted", "已停止这次任务");
    }
    if (timedOut) throw new HarnessRequestError(0, "stream_timeout", "网络太慢，这次没跑完；可以缩小范围再试");
    if (error instanceof HarnessRequestError && FINAL_CODES.has(error.code)) throw error;
  };

  if (signal?.aborted) abort();
  signal?.addEventListener("abort", abort);
  restartIdleTimer();
  try {
    return await play(false);
  } catch (error) {
    rethrowFinal(error);
    if (lastSeq > 0) {
      try {
        return await play(true);
      } catch (resumeError) {
        rethrowFinal(resumeError);
        throw new HarnessRequestError(0, "stream_broken", "连接中断了，这次没跑完；请点「重试」");
      }
    }
    clearTimeout(idleTimer);
    try {
      const result = await askHarness(request, signal);
      onEvent({ type: "done", result });
      return result;
    } catch (plainError) {
      rethrowFinal(plainError);
      throw plainError;
    }
  } finally {
    clearTimeout(idleTimer);
    signal?.removeEventListener("abort", abort);
  }
}

async function openHarnessStream(body: object, lastSeq: number, signal: AbortSignal): Promise<ReadableStream> {
  const post = (token: string | null) =>
    fetch(`${API_BASE}/ai/harness/message/stream`, {
      method: "POST",
      headers: requestHeaders("text/event-stream", token, {
        "Content-Type": "application/json; charset=utf-8",
        ...(lastSeq > 0 && { "Last-Event-ID": String(lastSeq) }),
      }),
      body: JSON.stringify(body),
      // Fails as any other odd answer. With "error" some engines no longer end a stream that is given up.
      redirect: "manual",
      signal,
    });

  const session = currentSession();
  const token = getAccessToken();
  let response = await post(token);
  if (response.status === 401) {
    const renewed = await replaceToken(token);
    assertSession(session);
    if (!renewed) throw new HarnessRequestError(401, "unauthorized", "登录已过期，请重新登录");
    response = await post(getAccessToken());
  }
  if (!isSuccess(response)) {
    const bytes = new Uint8Array(await response.arrayBuffer());
    const { status, code, message } = toError({ status: response.status, contentType: "", bytes });
    throw new HarnessRequestError(status, code, message);
  }
  if (!response.body) throw new HarnessRequestError(0, "stream_broken", "浏览器不支持流式响应");
  return response.body;
}

type RawEvent = Record<string, unknown>;

/** The events of the stream, one after the other. What follows the last blank line was cut off and is dropped. */
async function* readEvents(body: ReadableStream<Uint8Array>, onData: () => void): AsyncGenerator<RawEvent> {
  const reader = body.getReader();
  const decoder = new TextDecoder();
  let text = "";
  try {
    for (let piece = await reader.read(); !piece.done; piece = await reader.read()) {
      onData();
      text = (text + decoder.decode(piece.value, { stream: true })).replaceAll("\r\n", "\n");
      const blocks = text.split("\n\n");
      text = blocks.pop() ?? "";
      if (text.length > LONGEST_EVENT) throw new HarnessRequestError(0, "stream_broken", "连接中断了，这次没跑完");
      for (const block of blocks) {
        const event = parseStreamBlock(block);
        if (event) yield event;
      }
    }
  } finally {
    reader.cancel().catch(() => {});
  }
}

/** The event in the block's "data:" lines; nothing for comments and what is no event. */
function parseStreamBlock(block: string): RawEvent | undefined {
  const lines = block.split("\n").filter((line) => line.startsWith("data:"));
  try {
    const event: unknown = JSON.parse(lines.map((line) => line.slice("data:".length).trim()).join(""));
    return isPlainObject(event) ? event : undefined;
  } catch {
    return undefined;
  }
}
