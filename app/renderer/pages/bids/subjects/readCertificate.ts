/** The text on a certificate's picture. It is read on this computer: the picture goes nowhere. */
export async function readCertificateText(picture: Blob, onProgress: (percent: number) => void): Promise<string> {
  const { recognizeImage } = await import("../../../documents/read/ocr");
  const { text } = await recognizeImage(picture, ({ progress }) => onProgress(Math.round(progress * 100)));
  return text;
}
