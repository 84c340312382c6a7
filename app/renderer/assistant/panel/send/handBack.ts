import { takeAttachments } from "../attachments";
import type { Turn } from "./turn";

/**
 * Of files that are read one at a time the rest goes back beside the input, with the question: the next press sends it.
 * `limit` says why.
 */
export function handBackRest({ panel, files, typed }: Turn, handled: File, limit: string): void {
  if (files.length < 2) return;
  const { conversation, app } = panel;
  const { attachments, input } = conversation.state;
  const rest = files.filter((file) => file !== handled);
  conversation.set({ attachments: takeAttachments(attachments, rest).attachments, input: input || typed });
  app().toast(`${limit}，已先处理「${handled.name}」；其余留在输入框旁，再点「发送」接着处理`, "info");
}
