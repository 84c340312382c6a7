/*
 * Asks the service to word an answer about one file and turns either outcome into a `Wording`. The
 * measured figures, the question and the text go into a single request. A reply gives its trimmed
 * answer, while a failure gives an empty answer with a note that says why. On both paths the
 * caller's `report` is changed in place when the text has gone out, so it must be the same object
 * that is later shown or stored.
 */
import { describeAiFailure } from "../../../cloud/ai/aiFailure";
import { askAiAboutFile } from "../../../cloud/ai/aiOperations";
import { getDeviceTag } from "../../../cloud/session";
import { throwIfAborted } from "../../../core/basics/abort";
import { todayWithWeekday } from "../../../core/basics/dates";
import { asText } from "../../../core/basics/values";
import type { DesignFileLine } from "../../../documents/read/designFiles";
import type { AssistantReply } from "../../answers/assistantReply";
import type { FileReport } from "../../answers/fileRecords";
import { sizeGroupsOf } from "./fileRows";
import { wasSent } from "./wasSent";

// The service words the answer about a file. It gets the question, figures and the beginning of the text.

const FIGURES = [
  "kind",
  "pages",
  "colorPages",
  "bwPages",
  "paperSize",
  "widthMm",
  "heightMm",
  "widthPx",
  "heightPx",
  "dpi",
  "hasText",
  "textTruncated",
];

const describeFailure = (error: unknown) =>
  describeAiFailure(
    error,
    {
      local: "本地版不联网，以下用本机分析回答。",
      offline: "连不上服务器，以下用本机分析回答。",
      disabled: "AI 助手还没在服务端开启，以下用本机分析回答。",
      exhausted: "助手今天的额度用完了，以下用本机分析回答。",
      down: "助手暂时不可用，以下用本机分析回答。",
      fault: "助手暂时不可用，以下用本机分析回答。",
    },
    (message) => `助手暂时不可用（${message}），以下用本机分析回答。`,
  );

export interface Wording extends Pick<AssistantReply, "source" | "note"> {
  answer: string;
}

export interface WordingRequest {
  question: string;
  report: FileReport;
  rows: readonly DesignFileLine[];
  text: string;
  /** Whether there are prices for the file, and whether some are still open. */
  hasQuote: boolean;
  hasUnpriced: boolean;
}

/** The service's words; without them `answer` is empty. The report tells when text was sent. Fails only when cancelled. */
export async function askForWording(
  { report, rows, text, ...asked }: WordingRequest,
  signal?: AbortSignal,
): Promise<Wording> {
  // A list of allowed keys, so that the report's notes and its `sent` record stay out of the
  // request. The name goes in separately, cut to 120 characters.
  const measured = Object.entries(report).filter(([key]) => FIGURES.includes(key));
  const sizeGroups = sizeGroupsOf(rows);
  // Runs after a reply, or after a failure that `wasSent` recognises. An empty text leaves no
  // record, as nothing of it could have gone out.
  const markSent = () => {
    if (!text) return;
    report.sent = [...(report.sent ?? []), "text"];
    report.notes.push(`为了回答，文件里的 ${text.length} 个字发给过云端`);
  };
  try {
    // Spreading an empty string or `false` adds no key, so text, confidence and size groups are
    // missing from the request rather than empty.
    const question = {
      ...Object.fromEntries(measured),
      ...asked,
      name: report.name.slice(0, 120),
      ...(text && { text }),
      ...(report.kind === "image" && { ocrConfidence: report.confidence }),
      ...(sizeGroups.length > 0 && { sizeGroups }),
      today: todayWithWeekday(),
      deviceTag: getDeviceTag(),
    };
    const reply = await askAiAboutFile(question, { signal });
    markSent();
    return { answer: asText(reply.answer).trim(), source: reply.source === "cache" ? "cache" : "ai" };
  } catch (error) {
    // Comes first so that a cancelled request throws and is not turned into a failure note.
    throwIfAborted(signal);
    if (wasSent(error)) markSent();
    return { answer: "", source: "local", note: describeFailure(error) };
  }
}
