import { type ContextFile, cleanFiles } from "../../../parts/handoff/contextParts";
import { type PageSnapshot, toSnapshotPayload } from "../../../parts/handoff/pageSnapshot";
import type { RoutedTurn } from "./routeTurn";

// What a question carries of the open page and of the conversation's files.

const PAGE_CONTEXT_MAX_FILES = 3;

const firstFiles = (files: readonly ContextFile[]) => cleanFiles(files, PAGE_CONTEXT_MAX_FILES);

/** The page as the service gets it, with the conversation's files in place of the page's own when there are any. */
export function pageContextWithFiles(snapshot: PageSnapshot, files: readonly ContextFile[]) {
  const payload = toSnapshotPayload(snapshot);
  return files.length > 0 ? { ...payload, files: firstFiles(files) } : payload;
}

/** The same for the choice of the way: the one record that is selected is what "这页" means. */
export function routedContext({ selection, ...snapshot }: PageSnapshot, files: readonly ContextFile[]) {
  const entity = selection.mode === "single" ? selection.items[0] : undefined;
  return { entity, files: files.length > 0 ? firstFiles(files) : snapshot.files } satisfies RoutedTurn["context"];
}
