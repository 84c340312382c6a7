import { useState } from "react";
import { importImageFile } from "../../cloud/imageLibrary";
import type { ImageRecord } from "../../core/records/image";
import { Button } from "../../ui/Button";
import { Card } from "../../ui/Card";
import { ImagePicker } from "./ImagePicker";
import { OrderPreviewImage } from "./OrderPreviewImage";

export const title = "配图与预览图";

/** A coloured card with a word on it, as a picture file. */
async function samplePicture(word: string, width: number, height: number): Promise<File> {
  const canvas = new OffscreenCanvas(width, height);
  const surface = canvas.getContext("2d");
  if (surface) {
    surface.fillStyle = `hsl(${(word.charCodeAt(0) * 37) % 360} 45% 55%)`;
    surface.fillRect(0, 0, width, height);
    surface.fillStyle = "#fff";
    surface.font = `${height / 4}px sans-serif`;
    surface.fillText(word, width / 8, height / 1.8);
  }
  return new File([await canvas.convertToBlob({ type: "image/png" })], `${word}.png`, { type: "image/png" });
}

export function Section() {
  const [picking, setPicking] = useState(false);
  const [image, setImage] = useState<ImageRecord>();
  const [stored, setStored] = useState(0);
  const fill = async (count: number) => {
    const words = ["名片", "画册", "易拉宝", "灯箱", "封套"];
    for (let index = 0; index < count; index++) {
      const word = words[index % words.length] ?? "";
      await importImageFile(await samplePicture(word, index % 2 ? 1600 : 700, 900), word);
    }
    setStored(stored + count);
  };
  return (
    <>
      <Card>
        <div className="row">
          <Button kind="primary" onClick={() => setPicking(true)}>
            为经营项目配图
          </Button>
          <Button onClick={() => fill(5)}>存入 5 张样图</Button>
          <Button onClick={() => fill(300)}>存入 300 张样图</Button>
          <output className="muted">
            已存 {stored} 张，当前配图：{image ? `${image.keyword} ${image.width}×${image.height}` : "无"}
          </output>
        </div>
      </Card>
      <Card title="订单预览图">
        <div className="stack">
          <OrderPreviewImage imageId={image?.id} onRemove={() => setImage(undefined)} />
          <OrderPreviewImage imageId={image?.id} loading />
          <OrderPreviewImage imageId="img_nobody_has_it" onRemove={() => undefined} />
        </div>
      </Card>
      {picking && (
        <ImagePicker
          title="为经营项目配图"
          itemName="名片"
          keyword=""
          currentImageId={image?.id ?? ""}
          onPick={(picked) => {
            setImage(picked);
            setPicking(false);
          }}
          onClear={() => {
            setImage(undefined);
            setPicking(false);
          }}
          onClose={() => setPicking(false)}
        />
      )}
    </>
  );
}
