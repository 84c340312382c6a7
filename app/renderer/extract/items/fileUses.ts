import type { ExtractFileRef, FileUse, WorkItem } from "./workItem";

// Which pages of which files the work is made of.

export const wholeFile = (fileId: string): FileUse => ({ fileId, pageFrom: null, pageTo: null });

export function pageRangeText({ pageFrom, pageTo }: Pick<FileUse, "pageFrom" | "pageTo">): string {
  if (pageTo === null) return pageFrom === null ? "整份" : `第 ${pageFrom} 页起`;
  return `第 ${pageFrom ?? 1}-${pageTo} 页`;
}

type NamedFile = Pick<ExtractFileRef, "id" | "fileName">;

/** "报价单.pdf 第 1-3 页、封面.pdf 整份" */
export const fileUsesText = ({ fileUses }: Pick<WorkItem, "fileUses">, files: readonly NamedFile[]) =>
  fileUses
    .map((use) => `${files.find(({ id }) => id === use.fileId)?.fileName ?? "文件"} ${pageRangeText(use)}`)
    .join("、");

export interface PageOverlap {
  fileId: string;
  fileName: string;
  aItemId: string;
  bItemId: string;
  aLabel: string;
  bLabel: string;
}

const overlaps = (a: FileUse, b: FileUse) =>
  (a.pageFrom ?? 1) <= (b.pageTo ?? Number.POSITIVE_INFINITY) &&
  (b.pageFrom ?? 1) <= (a.pageTo ?? Number.POSITIVE_INFINITY);

type UsingItem = Pick<WorkItem, "id" | "name" | "fileUses">;

/** Pages that two items are made of. */
export function findPageOverlaps(items: readonly UsingItem[], files: readonly NamedFile[]): PageOverlap[] {
  const labelOf = (index: number) => items[index]?.name || `第 ${index + 1} 项`;
  return files.flatMap(({ id: fileId, fileName }) => {
    const uses = items.flatMap((item, index) =>
      item.fileUses.filter((use) => use.fileId === fileId).map((use) => ({ use, index, itemId: item.id })),
    );
    return uses.flatMap((a, place) =>
      uses
        .slice(place + 1)
        .filter((b) => b.itemId !== a.itemId && overlaps(a.use, b.use))
        .map((b) => ({
          fileId,
          fileName,
          aItemId: a.itemId,
          bItemId: b.itemId,
          aLabel: labelOf(a.index),
          bLabel: labelOf(b.index),
        })),
    );
  });
}

export const unusedFiles = <File extends NamedFile>(
  items: readonly Pick<WorkItem, "fileUses">[],
  files: readonly File[],
): File[] => files.filter(({ id }) => !items.some(({ fileUses }) => fileUses.some(({ fileId }) => fileId === id)));
