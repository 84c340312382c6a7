/*
 * Answers a question that came with a PSD, Word or CAD file by parsing that file locally and
 * describing what was found in it. The first such file is taken and handBackRest deals with the
 * others; the parsed document or the failure is then kept as a session file, and a reply is given.
 * The result is false only when no such file is attached. A turn that is no longer current after
 * the parsing ends with true, with nothing kept and nothing said.
 */
import type { ParsedDoc } from "../../../../documents/read/parsedDoc";
import { replyWith } from "../../../answers/aiAnswers";
import { type AttachmentKind, attachmentKind } from "../../../tasks/files/attachments";
import { buildDesignTask } from "../../../tasks/files/designTask";
import { parseSessionFileLocally } from "../../../tasks/files/readSessionFile";
import { failedSessionFile, sessionFileFromDoc } from "../../../tasks/files/sessionFiles";
import { give } from "../answer";
import { handBackRest } from "../handBack";
import type { Turn } from "../turn";

/**
 * The element type admits undefined so that includes accepts whatever attachmentKind returns;
 * undefined itself is not in the list and never matches.
 */
const DESIGN_KINDS: readonly (AttachmentKind | undefined)[] = ["psd", "word", "dwg"];

/** Design files, Word and CAD are read on this computer, one for each question. */
export async function readDesignFile(turn: Turn): Promise<boolean> {
  const { panel, files, isCurrent, tell } = turn;
  const file = files.find((each) => DESIGN_KINDS.includes(attachmentKind(each)));
  if (!file) return false;
  handBackRest(turn, file, "一次只解析一份设计稿 / Word / CAD");
  tell("正在本机解析文件…");
  const { doc, deferred, message, failure } = await parseSessionFileLocally(file, { onProgress: tell });
  if (!isCurrent()) return true;
  const keep = panel.conversation.addSessionFiles;

  if (doc) {
    keep([sessionFileFromDoc(file, doc)]);
    // describeDesign gives null for Word, for CAD and for a PSD without a design task, and
    // describeDoc then tells pages and tables instead.
    return give(turn, describeDesign(file, doc) ?? describeDoc(file, doc));
  }
  // A dwg that gave neither a document nor a failure counts as deferred, too; with a failure it is
  // deferred only when the parser said exportPdf.
  const isDeferred = deferred === "exportPdf" || (!failure && attachmentKind(file) === "dwg");
  const text = isDeferred ? message || "CAD 文件请先导出 PDF 或图片，再发给我。" : failure?.message || "文件没读成";
  keep([failedSessionFile(file, text, { status: isDeferred ? "deferred" : "failed" })]);
  return give(turn, replyWith(text));
}

function describeDesign(file: File, doc: ParsedDoc) {
  const designTask = attachmentKind(file) === "psd" && buildDesignTask(doc);
  if (!designTask) return null;
  const { sizeText, layerCount, textLayerCount, missing, warnings } = designTask;
  // The two conditional entries become false when there is nothing to list, and filter(Boolean)
  // drops them before the join.
  const lines = [
    `设计稿已在本机解析：${sizeText}，${layerCount} 个图层（${textLayerCount} 个文本层）。`,
    missing.length > 0 && `开单前还要确认：${missing.join("、")}。`,
    "这份 PSD 只在本地读，不会上传；材料 / 工艺 / 数量 / 交期需要客户确认，助手不自动报价。",
    warnings.length > 0 && `注意：${warnings.join("；")}。`,
  ];
  const followups = ["去开单页补工艺", "PSD 要多大尺寸"];
  return replyWith(lines.filter(Boolean).join("\n"), { followups, designTask });
}

function describeDoc({ name }: File, { pages, tables }: ParsedDoc) {
  const counted = `${pages.length} 页${tables.length > 0 ? `，${tables.length} 张表` : ""}`;
  const next = "原文没有上传。里面是客户要做的清单的话，连文件一起说「给某某报价」，我照清单拟报价。";
  return replyWith(`${name} 已在本机解析：${counted}。\n${next}`);
}
