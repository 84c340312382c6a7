import { useEffect, useState } from "react";
import { findImagesByKeyword, listLibraryImages } from "../../cloud/imageLibrary";
import type { ImageRecord } from "../../core/records/image";

interface LibraryTabProps {
  keyword: string;
  itemName: string;
  currentImageId: string;
  onPick: (image: ImageRecord) => void;
}

/** The shop's own pictures: those of this item first. */
export function LibraryTab({ keyword, itemName, currentImageId, onPick }: LibraryTabProps) {
  const [all, setAll] = useState<readonly ImageRecord[]>([]);
  const [complete, setComplete] = useState(false);

  useEffect(() => {
    let open = true;
    const load = async () => {
      for await (const images of listLibraryImages()) {
        if (!open) return;
        setAll((known) => [...known, ...images]);
      }
      setComplete(true);
    };
    load();
    return () => {
      open = false;
    };
  }, []);

  const tiles = (images: readonly ImageRecord[], emptyText: string) =>
    images.length === 0 ? (
      <p className="muted">{complete ? emptyText : "正在读取图库…"}</p>
    ) : (
      <div className="picture-grid small">
        {images.map((image) => (
          <button
            key={image.id}
            type="button"
            className={image.id === currentImageId ? "picture-tile active" : "picture-tile"}
            title={image.keyword}
            onClick={() => onPick(image)}
          >
            <img src={image.url} alt={image.keyword} decoding="async" />
            <span className="tag">{image.source === "local" ? "实拍" : "网图"}</span>
          </button>
        ))}
      </div>
    );
  return (
    <>
      <h4>本项目用过（点一下即用）</h4>
      {tiles(findImagesByKeyword(all, keyword), `「${keyword || itemName}」还没有存过图片。`)}
      <h4>全部图片素材（{all.length} 张）</h4>
      {tiles(all, "图库还是空的。用「相册」存几张本店作品照，以后报价直接调用。")}
      <small className="muted">
        提示：图片保存在本机，断网也能用；同一项目名选过的图会自动出现在上面「本项目用过」里。
      </small>
    </>
  );
}
