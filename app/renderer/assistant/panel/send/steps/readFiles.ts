import { isPending } from "../../../../core/orderMath";
import type { AssistantReply } from "../../../answers/assistantReply";
import { analyzeAttachedFile } from "../../../tasks/files/analyzeFile";
import { analyzeAttachedFiles } from "../../../tasks/files/analyzeFiles";
import { attachmentKind } from "../../../tasks/files/attachments";
import { draftFieldDigest, isReportOf, sessionFileFromReport } from "../../../tasks/files/sessionFiles";
import { analyzeReceiptFile } from "../../../tasks/receipts/analyzeReceipt";
import { receiptKindFromText, receiptKindOfPicture } from "../../../tasks/receipts/receiptKind";
import { analyzeSignPhoto, isSignPhotoRequest } from "../../../tasks/signs/analyzeSign";
import { give } from "../answer";
import type { Turn } from "../turn";
import { draftPicture } from "./draftPicture";

async function readFile(file: File, turn: Turn): Promise<AssistantReply> {
  const { panel, typed, question, tell, signal } = turn;
  const { accounts, orders: all, suppliers, customers, products, currentUser } = panel.app();
  // The orders that 账目单据 shows the user: others owe nothing that they may know of.
  const orders = currentUser?.role === "owner" ? all : all.filter(isPending);
  // Without a word of the user nothing of the file leaves this computer.
  const reading = { onProgress: tell, signal, staysHere: !typed };
  if (attachmentKind(file) === "image" && isSignPhotoRequest(question, file.name)) {
    return analyzeSignPhoto(file, question, reading);
  }
  const known = { accounts, orders, suppliers, said: typed, ...reading };
  const kind = receiptKindFromText(question);
  if (kind) return analyzeReceiptFile(file, { ...known, kind });
  let text = "";
  const onText = (read: string) => {
    text = read;
  };
  const reply = await analyzeAttachedFile(file, typed, { customers, products, onProgress: tell, onText, signal });
  const { fileReport: report } = reply;
  // "老王付的", with the screenshot of his payment, orders no print of it.
  const seen = report?.kind === "image" ? receiptKindOfPicture(report.textPreview, question) : null;
  if (seen) return analyzeReceiptFile(file, { ...known, kind: seen });
  const list = report?.kind === "image" ? await draftPicture(text, turn) : null;
  return list ? { ...list, fileReport: report } : reply;
}

/** Keeps what was found out about the files, so that later questions can be about them. */
function keepFiles({ panel, files }: Turn, { fileReport, fileReports, orderDraft }: AssistantReply) {
  const reports = fileReports ?? (fileReport ? [fileReport] : []);
  const fields = orderDraft && draftFieldDigest(orderDraft);
  panel.conversation.addSessionFiles(
    reports.map((report, place) => {
      const file = files.find((each) => isReportOf(report, each)) ?? files[place];
      return sessionFileFromReport(file, report, { group: report.name, fields: place === 0 ? fields : undefined });
    }),
  );
}

/** Answers about PDFs and pictures from what is in them. */
export async function readFiles(turn: Turn): Promise<boolean> {
  const { panel, typed, files, tell, tellFile, signal } = turn;
  const [file] = files;
  if (!file) return false;
  const { customers, products } = panel.app();
  const reply =
    files.length === 1
      ? await readFile(file, turn)
      : await analyzeAttachedFiles(files, typed, {
          customers,
          products,
          onProgress: tell,
          onFileProgress: tellFile,
          signal,
        });
  if (!turn.isCurrent()) return true;
  keepFiles(turn, reply);
  return give(turn, reply);
}
