import { useCallback, useEffect, useRef, useState } from "react";
import { getLibraryImages } from "../../cloud/imageLibrary";
import type { ImageRecord } from "../../core/records/image";
import { twoFrames } from "../../documents/print";

type Images = Readonly<Record<string, ImageRecord>>;
type Pictured = readonly { imageId: string }[];

/** The pictures of the lines by their ids, as far as they are to be had. */
export const useLineImages = (items: Pictured): Images => useArrivingImages(items).images;

/** As `useLineImages`, for a paper that must not go out while its pictures are still being fetched. */
export function useArrivingImages(items: Pictured) {
  const [images, setImages] = useState<Images>({});
  const reading = useRef(Promise.resolve<Images>({}));
  const ids = [...new Set(items.map(({ imageId }) => imageId))].filter(Boolean).join();
  useEffect(() => {
    if (!ids) return;
    let isWanted = true;
    reading.current = getLibraryImages(ids.split(",")).catch((error) => {
      console.error("[pictures]", error);
      return {};
    });
    reading.current.then((found) => isWanted && setImages(found));
    return () => {
      isWanted = false;
    };
  }, [ids]);

  /** Gives them once the page shows all that are to be had. */
  const whenArrived = useCallback(async () => {
    const found = await reading.current;
    await twoFrames();
    return found;
  }, []);
  return { images, whenArrived };
}
