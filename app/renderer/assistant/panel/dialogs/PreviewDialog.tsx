/*
 * Shows a picture from a file held in memory or, without one, from the address that came with the
 * preview.
 */
import { useEffect, useState } from "react";
import { Modal } from "../../../ui/Modal";
import type { Preview } from "../panelView";

/** A picture of the conversation in its full size, as far as it is still there. */
export function PreviewDialog({ preview, onClose }: { preview: Preview; onClose: () => void }) {
  const { title, file, src, isFirstPage } = preview;
  // With a file there is no address until the effect has made one, so the first render has no
  // image.
  const [address, setAddress] = useState(file ? undefined : src);
  useEffect(() => {
    if (!file) return;
    const made = URL.createObjectURL(file);
    setAddress(made);
    // An object URL keeps its file in memory until revoked, so it goes when the file changes or
    // the dialog closes.
    return () => URL.revokeObjectURL(made);
  }, [file]);

  const note = isFirstPage
    ? "首页缩略图在本机生成，PDF 正文没有上传云端。"
    : `只在本机预览，不会上传云端。${file ? "" : "聊天记录里只保留了缩略图，原图没有留在本地。"}`;
  return (
    <Modal size="wide" title={`${isFirstPage ? "查看首页" : "查看原图"} · ${title}`} onClose={onClose}>
      <figure className="file-preview">
        {address && <img src={address} alt={isFirstPage ? `${title} 首页` : title} />}
        <figcaption className="muted">{note}</figcaption>
      </figure>
    </Modal>
  );
}
