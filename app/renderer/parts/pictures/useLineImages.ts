import { useEffect, useState } from "react";
import { getLibraryImages } from "../../cloud/imageLibrary";
import type { ImageRecord } from "../../core/records/image";

type Images = Readonly<Record<string, ImageRecord>>;

/** The pictures of the lines by their ids, as far as they are to be had. */
export function useLineImages(items: readonly { imageId: string }[]): Images {
  const [images, setImages] = useState<Images>({});
  const ids = [...new Set(items.map(({ imageId }) => imageId))].filter(Boolean).join();
  useEffect(() => {
    if (!ids) return;
    let isWanted = true;
    getLibraryImages(ids.split(",")).then(
      (found) => isWanted && setImages(found),
      (error) => console.error("[pictures]", error),
    );
    return () => {
      isWanted = false;
    };
  }, [ids]);
  return images;
}
