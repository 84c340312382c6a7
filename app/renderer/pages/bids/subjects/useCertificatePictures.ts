import { useRef, useState } from "react";
import { importCertificateImage } from "../../../cloud/imageLibrary";
import { messageOf } from "../../../core/basics/texts";
import { useApp } from "../../../state/useApp";
import { readCertificateText } from "./readCertificate";

/** What has become of reading a certificate's picture. */
export type CertificateReading =
  | { status: "reading"; percent: number }
  /** Its kind may still be chosen: it decides what is looked for in the text. */
  | { status: "done"; text: string }
  | { status: "fail" };

export interface CertificatePictures {
  /** Ids of the certificates whose pictures are not in the library yet. */
  importing: readonly string[];
  /** By the certificate's id; they outlive the dialog. */
  readings: Readonly<Record<string, CertificateReading | undefined>>;
  /** Puts the picture into the library and hands over its id, then reads it. */
  upload(certId: string, file: File, keyword: string, attach: (imageId: string) => void): Promise<void>;
  forget(certId: string): void;
}

export function useCertificatePictures(): CertificatePictures {
  const { toast } = useApp();
  const [importing, setImporting] = useState<readonly string[]>([]);
  const [readings, setReadings] = useState<CertificatePictures["readings"]>({});
  // Of two pictures for one certificate, the later one counts, whichever is read first.
  const newest = useRef(new Map<string, File>());

  const show = (certId: string, file: File, reading?: CertificateReading) => {
    if (newest.current.get(certId) === file) setReadings((known) => ({ ...known, [certId]: reading }));
  };

  const read = async (certId: string, file: File) => {
    try {
      const text = await readCertificateText(file, (percent) => show(certId, file, { status: "reading", percent }));
      show(certId, file, { status: "done", text });
    } catch {
      show(certId, file, { status: "fail" });
    }
  };

  const upload: CertificatePictures["upload"] = async (certId, file, keyword, attach) => {
    newest.current.set(certId, file);
    setImporting((ids) => [...ids, certId]);
    show(certId, file, { status: "reading", percent: 0 });
    try {
      const { id } = await importCertificateImage(file, keyword);
      attach(id);
      toast("证照图片已加入素材库");
      read(certId, file);
    } catch (error) {
      toast(`图片读取失败：${messageOf(error)}`, "error");
      show(certId, file);
    } finally {
      setImporting((ids) => ids.filter((id) => id !== certId));
    }
  };

  const forget = (certId: string) => setReadings(({ [certId]: _, ...others }) => others);
  return { importing, readings, upload, forget };
}
