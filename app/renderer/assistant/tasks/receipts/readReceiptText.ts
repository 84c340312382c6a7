/*
 * Reads a bill or payment file into text together with the inspector's report, tagged by kind so
 * that callers can tell the two report types apart. Progress reaches the caller as finished
 * sentences.
 */
import { type ImageReport, inspectImage } from "../../../documents/read/imageInspect";
import { inspectPdf, type PdfReport } from "../../../documents/read/pdfInspect";
import { tidyPictureText } from "./pictureText";

type ShowProgress = (text: string) => void;

export type ReceiptText =
  { kind: "pdf"; report: PdfReport; text: string } | { kind: "image"; report: ImageReport; text: string };

/**
 * The name counts too, because a browser leaves the type empty when it does not know the file.
 */
const isPdf = ({ name, type }: File) => type === "application/pdf" || /\.pdf$/i.test(name);

/** The text of a bill or a payment, read on this computer. */
export async function readReceiptText(file: File, show: ShowProgress = () => {}): Promise<ReceiptText> {
  if (isPdf(file)) {
    const onPage = (page: number, pages: number) => show(`正在读取票据文字：第 ${page}/${pages} 页…`);
    const { report, text } = await inspectPdf(file, onPage, true);
    return { kind: "pdf", report, text };
  }
  const { report, text } = await inspectImage(file, {
    needText: true,
    onOcrProgress: (progress, stage) => show(`${stage}（${Math.round(progress * 100)}%）`),
  });
  // Only recognised picture text needs the corrections: "5, 600.00" becomes "5,600.00" here.
  return { kind: "image", report, text: tidyPictureText(text) };
}
