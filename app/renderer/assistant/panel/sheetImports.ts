/*
 * Carries out what is pressed on the card of an imported sheet. The card is known by its message's
 * id, and its preview is looked up anew at each read, so that a handle kept over a wait sees the
 * present state. Confirming and undoing claim the conversation; changing the kind only refuses
 * while other work runs.
 */
import type { ImportKind } from "../../core/vocabulary";
import { changeImportKind, confirmImport, type ImportCard, undoImport } from "../tasks/imports/chatImport";
import type { Panel } from "./panel";

/** What the user does with a sheet on its card. While records are written or taken back, nothing else runs. */
export function createSheetImports({ app, conversation }: Panel) {
  const cardOf = (messageId: string): ImportCard => {
    const read = () => conversation.state.messages.find(({ id }) => id === messageId)?.importPreview ?? null;
    return {
      read,
      // Merges into the preview of this moment, and does nothing when the message or its preview
      // is gone.
      change(changes) {
        const importPreview = read();
        if (importPreview) conversation.changeMessage(messageId, { importPreview: { ...importPreview, ...changes } });
      },
    };
  };
  // The claim is given back even when the run fails; the failure itself still reaches the caller.
  const write = (run: typeof confirmImport) => async (messageId: string) => {
    const work = conversation.begin({ isWriting: true });
    if (!work) return;
    await run(cardOf(messageId), app()).finally(() => conversation.end(work));
  };

  return {
    async changeKind(messageId: string, kind: ImportKind): Promise<void> {
      const card = cardOf(messageId);
      const preview = card.read();
      // The kind can be changed only before anything was begun with the sheet.
      if (preview?.status !== "preview" || conversation.state.work) return;
      const changed = await changeImportKind(preview, kind, app());
      // Meanwhile another kind may have been chosen, or the import begun.
      if (card.read() === preview) card.change(changed);
    },
    confirm: write(confirmImport),
    undo: write(undoImport),
    dismiss(messageId: string): void {
      conversation.changeMessage(messageId, { text: "已取消这次导入，没有写入任何数据。" });
      cardOf(messageId).change({ status: "dismissed" });
    },
  };
}

export type SheetImports = ReturnType<typeof createSheetImports>;
