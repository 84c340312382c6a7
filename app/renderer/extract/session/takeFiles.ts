import { loadImageElement } from "../../cloud/images";
import { newId } from "../../core/basics/ids";
import { isImageFile } from "../fileKinds";
import { guessFileRole } from "../fileRoles";
import { routeIncomingFile } from "../fileRoute";
import { imageVerdict } from "../imageVerdict";
import { MAX_EXTRACT_FILES } from "../limits";
import { devicePlatform, sizeGateFor } from "../sizeGate";
import type { ExtractFileEntry } from "./extractState";
import { isOfficeFile, sourceFileLabel } from "./fileTexts";

// Which of the dropped files the dialog takes in.

const fileKey = ({ name, size, lastModified }: File) => `${name}:${size}:${lastModified}`;

/** Equal for the same files with the same note. */
export const inputSignature = (files: readonly File[], note: string) => `${files.map(fileKey).join("|")}#${note}`;

/** A file that was taken in, or not; the warning may come with both. */
export interface Taken {
  entry?: ExtractFileEntry;
  warning?: string;
  /** No further file has a place. */
  isFull?: boolean;
}

export async function takeFile(file: File, known: readonly ExtractFileEntry[]): Promise<Taken> {
  if (known.length >= MAX_EXTRACT_FILES) {
    return { warning: `单次最多 ${MAX_EXTRACT_FILES} 个文件，超出的请分批识别。`, isFull: true };
  }
  if (known.some((entry) => fileKey(entry.file) === fileKey(file))) return { warning: "这个文件已经添加过了。" };
  const label = sourceFileLabel(file.name);
  if (label) {
    const why = isOfficeFile(file.name) ? "这里读不了：请另存为 PDF " : "读不出图幅尺寸：请在 CAD / PS 里导出 PDF ";
    return { warning: `${label} ${why}再拖进来，或手工开单。` };
  }
  if (!isImageFile(file)) return { entry: await entryOf(file) };

  const address = URL.createObjectURL(file);
  const size = await sizeOfPicture(address);
  const { verdict, title, hint } = imageVerdict({ fileName: file.name, ...size });
  const warning = `${file.name}：${title}。${hint}`;
  if (verdict === "scan" || verdict === "photo") {
    return { entry: { ...(await entryOf(file)), previewUrl: address }, warning };
  }
  URL.revokeObjectURL(address);
  return { warning };
}

async function sizeOfPicture(address: string): Promise<{ width: number; height: number }> {
  try {
    const { naturalWidth: width, naturalHeight: height } = await loadImageElement(address);
    return { width, height };
  } catch {
    return { width: 0, height: 0 };
  }
}

/** Also for a file that was routed away: size and reading decide about it later, with better words. */
async function entryOf(file: File): Promise<ExtractFileEntry> {
  const route = await routeIncomingFile(file);
  const kind = route.kind === "pdf" || route.kind === "image" ? route.kind : "other";
  return {
    id: newId("file"),
    file,
    kind,
    kindLabel: route.label,
    role: guessFileRole({ fileName: file.name, kind }),
    status: "ready",
    sizeGate: sizeGateFor(kind, file.size, devicePlatform(navigator.userAgent, navigator.platform)),
    largeConfirmed: false,
  };
}
