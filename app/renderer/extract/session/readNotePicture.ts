/*
 * Shrinks a screenshot, has the AI service extract its wishes, and returns the new note text with
 * a status line. The note is only returned, so the caller has to store it. An answer without text,
 * like an error, yields a status and no `note`, so the caller's note can stay as it is.
 */
import { askAiNoteExtract } from "../../cloud/ai/aiOperations";
import { getDeviceTag } from "../../cloud/session";
import { todayWithWeekday } from "../../core/basics/dates";
import { asText } from "../../core/basics/values";
import { reasonOf } from "../../documents/read/reasonOf";
import { ORDER_NOTE_MAX_CHARS } from "../limits";
import { compressForVision } from "../visionPicture";
import type { ExtractState } from "./extractState";

const NOTE_PICTURE_EDGE = 1024;

/** The wishes on a screenshot behind those that are noted already, and what to tell the user. Never fails. */
export async function readNotePicture(
  picture: Blob,
  noted: () => string,
): Promise<Pick<ExtractState, "noteStatus"> & { note?: string }> {
  try {
    const image = await compressForVision(picture, { maxEdge: NOTE_PICTURE_EDGE });
    const answer = await askAiNoteExtract({ image, today: todayWithWeekday(), deviceTag: getDeviceTag() });
    const wishes = asText(answer.text).trim();
    if (!wishes) return { noteStatus: "没从截图里读到制作要求，可以换一张或手工写。" };
    // Asked for only after the answer has come, so what the user typed during the wait is kept.
    // The noted text goes first; the cut at `ORDER_NOTE_MAX_CHARS` therefore takes from the end of
    // the new wishes first.
    const before = noted().trim();
    return {
      note: (before ? `${before}\n${wishes}` : wishes).slice(0, ORDER_NOTE_MAX_CHARS),
      noteStatus: before ? "已把截图里的要求追加到说明，可自行删改。" : "已按截图填好说明，可自行删改。",
    };
  } catch (error) {
    const reason = reasonOf(error, "");
    return { noteStatus: reason ? `读截图失败：${reason}` : "读截图失败，请手工填写说明。" };
  }
}
