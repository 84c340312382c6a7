/*
 * Describes sent files for their message and later adds small pictures to it. sentFile gives the
 * entry at once, without a picture; drawThumbs runs as a step, fills the pictures in by message id
 * and place, and returns false so that the question goes on.
 */
import { sessionFileKind } from "../../tasks/files/attachments";
import { imageThumbnail, pdfFirstPageThumbnail } from "../../tasks/files/thumbnails";
import type { SentFile } from "../message";
import type { Panel } from "../panel";
import type { Turn } from "./turn";

const PICTURE_SIZE = 96;
const PDF_SIZE = 240;

export function sentFile(file: File): SentFile {
  const { name, size } = file;
  const kind = sessionFileKind(file);
  return { name, size, kind, ...(kind === "image" && { original: file }) };
}

function setThumb({ conversation }: Panel, messageId: string, place: number, thumb: string | undefined) {
  if (!thumb) return;
  conversation.changeMessages((messages) =>
    messages.map((each) =>
      each.id === messageId && each.files
        ? { ...each, files: each.files.map((file, index) => (index === place ? { ...file, thumb } : file)) }
        : each,
    ),
  );
}

/** Adds small pictures of the files to the question that came with them. */
export async function drawThumbs({ panel, messageId, files, isCurrent, tell }: Turn): Promise<false> {
  // A retried question has a new message id that is not in the conversation, so there is nothing
  // to draw on.
  const isAsked = panel.conversation.state.messages.some(({ id }) => id === messageId);
  if (!isAsked) return false;
  for (const [place, file] of files.entries()) {
    const kind = sessionFileKind(file);
    // Not awaited: a picture arrives when it is ready, while a PDF holds up the road.
    if (kind === "image") imageThumbnail(file, PICTURE_SIZE).then((thumb) => setThumb(panel, messageId, place, thumb));
    if (kind !== "pdf") continue;
    tell("正在读取 PDF 首页…");
    const thumb = await pdfFirstPageThumbnail(file, PDF_SIZE);
    if (!isCurrent()) return false;
    setThumb(panel, messageId, place, thumb);
  }
  tell("");
  return false;
}
