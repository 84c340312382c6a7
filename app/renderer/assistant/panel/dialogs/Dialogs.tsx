/*
 * Shows over the window whatever the panel's shared view state asks for at the moment. Each dialog
 * hangs on a field of that state, and the preview and the source close by setting theirs back to
 * null. A question differs: its buttons only call its own `answer`. Order extraction is left out
 * of the local edition; its code is fetched on first use, and what it finishes leads to the page
 * for new orders.
 */
import { Suspense, useState } from "react";
import { IS_LOCAL_EDITION } from "../../../core/edition";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";
import { lateView } from "../../../ui/lateView";
import { useAssistant } from "../assistant";
import { usePart } from "../store";
import { KnowledgeDialog } from "./KnowledgeDialog";
import { NewConversationDialog } from "./NewConversationDialog";
import { PreviewDialog } from "./PreviewDialog";

/** What the conversation opens over the whole window. */
export function Dialogs() {
  const { view } = useAssistant();
  const { question, preview, source, isRestartAsked } = usePart(view, (each) => each);
  return (
    <>
      {isRestartAsked && <NewConversationDialog />}
      {preview && <PreviewDialog preview={preview} onClose={() => view.set({ preview: null })} />}
      {source && <KnowledgeDialog source={source} onClose={() => view.set({ source: null })} />}
      {question && (
        <ConfirmDialog
          danger
          {...question}
          onConfirm={() => question.answer(true)}
          onCancel={() => question.answer(false)}
        />
      )}
      {!IS_LOCAL_EDITION && <Extraction />}
    </>
  );
}

const OrderExtractDialog = lateView(
  async () => (await import("../../../extract/dialog/OrderExtractDialog")).OrderExtractDialog,
);

/** "识别开单". Loaded when it is first opened, and there from then on. */
function Extraction() {
  const { view, conversation, stepAside, go } = useAssistant();
  const seed = usePart(view, (each) => each.extraction);
  const [wasOpened, setWasOpened] = useState(false);
  // Set while rendering, which makes React render again at once with the new value; the check of
  // `wasOpened` ends that after one round.
  if (seed && !wasOpened) setWasOpened(true);
  if (!wasOpened) return null;

  const close = () => view.set({ extraction: null });
  // A seed without files, a note alone for instance, leaves attachments and typed input in the
  // conversation.
  const finish = () => {
    // What came from the conversation has become an order.
    if (seed && seed.files.length > 0) conversation.set({ attachments: [], input: "" });
    close();
    stepAside();
    go("new");
  };
  // Closing sets the seed to null, which turns `open` false and leaves the dialog mounted.
  return (
    <Suspense fallback={null}>
      <OrderExtractDialog
        open={seed !== null}
        initialFiles={seed?.files}
        initialNote={seed?.note}
        onClose={close}
        onDone={finish}
      />
    </Suspense>
  );
}
