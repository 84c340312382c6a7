import { useEffect, useState } from "react";
import { getLibraryImage } from "../../cloud/imageLibrary";
import { Button } from "../../ui/Button";
import { Icon } from "../../ui/icons/Icon";
import { Modal } from "../../ui/Modal";
import "./pictures.css";

interface OrderPreviewImageProps {
  imageId: string | undefined;
  /** A new preview is being made for the order. */
  loading?: boolean;
  label?: string;
  /** Without it the picture cannot be removed. */
  onRemove?: () => void;
}

/** What an order is to look like when it is done: a small picture that opens the full one. */
export function OrderPreviewImage({ imageId, loading, label = "订单预览图", onRemove }: OrderPreviewImageProps) {
  // The id that was answered: the picture of another one is never shown under this one.
  const [found, setFound] = useState<{ id: string; url?: string }>();
  const [enlarged, setEnlarged] = useState(false);

  useEffect(() => {
    if (!imageId) return;
    let current = true;
    const show = (url?: string) => current && setFound({ id: imageId, url });
    getLibraryImage(imageId).then(
      (image) => show(image?.url),
      () => show(),
    );
    return () => {
      current = false;
    };
  }, [imageId]);

  if (!imageId && !loading) return null;
  const answer = found?.id === imageId ? found : undefined;
  return (
    <div className="order-preview">
      <span className="muted">{label}</span>
      {answer?.url ? (
        <>
          <button
            type="button"
            className="order-preview-thumb"
            title="点击放大预览图"
            onClick={() => setEnlarged(true)}
          >
            <img src={answer.url} alt={label} />
            <span>
              <Icon name="eye" size={13} />
              点击放大
            </span>
          </button>
          {loading && <small className="muted">预览图更新中…</small>}
        </>
      ) : (
        <PreviewPlaceholder making={loading} failed={answer !== undefined} />
      )}
      {onRemove && (
        <Button
          small
          kind="ghost"
          icon="trash"
          title="移除预览图（保存单据后生效）"
          aria-label="移除预览图"
          onClick={onRemove}
        >
          移除
        </Button>
      )}
      {enlarged && answer?.url && (
        <Modal title={label} size="wide" onClose={() => setEnlarged(false)}>
          <img className="order-preview-full" src={answer.url} alt={label} />
        </Modal>
      )}
    </div>
  );
}

function PreviewPlaceholder({ making, failed }: { making?: boolean; failed: boolean }) {
  const text = making ? "正在生成预览图…" : failed ? "预览图暂时取不到" : "正在加载预览图…";
  return (
    <span className="order-preview-thumb muted">
      <Icon name={failed && !making ? "warn" : "image"} />
      {text}
    </span>
  );
}
