import { useState } from "react";
import { searchWebImages, type WebImageHit } from "./imageSearch";
import { noteOnSearch, type PickerNote } from "./searchNotes";

/** How many pictures are shown at a time. */
export const IMAGE_SEARCH_BATCH = 9;

export interface WebImages {
  searching: boolean;
  /** The pictures on show. */
  batch: readonly WebImageHit[];
  /** How many were found, and how many of them have been shown. */
  found: number;
  seen: number;
  search: (keyword: string) => Promise<void>;
  showNext: () => void;
}

/** One web search at a time, its pictures batch by batch. `setNote` is told what there is to say about it. */
export function useWebImages(setNote: (note?: PickerNote) => void): WebImages {
  const [searching, setSearching] = useState(false);
  const [hits, setHits] = useState<readonly WebImageHit[]>([]);
  const [start, setStart] = useState(0);

  const search = async (keyword: string) => {
    if (!keyword) return setNote({ text: "请先填写搜索关键词" });
    setNote();
    setHits([]);
    setStart(0);
    setSearching(true);
    const result = await searchWebImages(keyword);
    setSearching(false);
    setHits(result.hits);
    setNote(noteOnSearch(result));
  };

  const batch = hits.slice(start, start + IMAGE_SEARCH_BATCH);
  return {
    searching,
    batch,
    found: hits.length,
    seen: start + batch.length,
    search,
    showNext: () => setStart(start + IMAGE_SEARCH_BATCH),
  };
}
