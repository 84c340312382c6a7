/*
 * Runs the window in which an order is read from files, checked and handed on to order entry. The
 * outer component ties the session to `open` and mounts the inner window just while it is open, so
 * what the session holds outlives the window's own state. The window draws the intake, the drawing
 * card or the review card from the session state. Leaving, discarding checked work and replacing a
 * typed order share one question slot, so a new question takes the place of the last. A draft goes
 * out through handOver, which informs the session before it calls onDone.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { useApp } from "../../state/useApp";
import { ConfirmDialog } from "../../ui/ConfirmDialog";
import { Modal } from "../../ui/Modal";
import { useFilePicker } from "../../ui/useFilePicker";
import type { OrderDraft } from "../drafts/orderDraft";
import { publishOrderDraftHandoff } from "../drafts/publishDrafts";
import { replaceOrderQuestion } from "../drafts/replaceTypedOrder";
import { EXTRACT_ACCEPT } from "../limits";
import type { ExtractSession } from "../session/extractSession";
import { type ExtractState, viewOf } from "../session/extractState";
import { DrawingCard } from "./DrawingCard";
import { IntakePane } from "./IntakePane";
import { PreflightBar } from "./PreflightBar";
import { RetryBar } from "./RetryBar";
import { ReviewCard } from "./ReviewCard";
import { useExtractSession } from "./useExtractSession";
import "./extractDialog.css";

export interface OrderExtractProps {
  open: boolean;
  /** The user leaves without an order. */
  onClose: () => void;
  /** Order entry has the draft, or gets it as soon as it opens. */
  onDone: () => void;
  initialFiles?: readonly File[];
  initialNote?: string;
}

/**
 * "识别开单": reads an order out of the customer's files, lets the user check it and hands it to order entry. It may stay
 * mounted while it is shut: what a run has read is still there when it opens again.
 */
export function OrderExtractDialog({ open, initialFiles, initialNote, ...answers }: OrderExtractProps) {
  const { session, state } = useExtractSession();
  // An effect event reads the files and note of the latest render without making them
  // dependencies. Were they listed below, a parent that passes a new array on a render would close
  // and reopen the session.
  const begin = useEffectEvent(() => void session.open({ files: initialFiles, note: initialNote }));
  useEffect(() => {
    if (!open) return;
    begin();
    // Runs when `open` turns false and also on unmount, so an opened session is closed either way.
    return () => session.close();
  }, [open, session]);
  return open ? <ExtractWindow session={session} state={state} {...answers} /> : null;
}

interface ExtractWindowProps extends Pick<OrderExtractProps, "onClose" | "onDone"> {
  session: ExtractSession;
  state: ExtractState;
}

interface Question {
  title: string;
  message: string;
  confirmText: string;
  onConfirm: () => unknown;
}

function ExtractWindow({ session, state, onClose, onDone }: ExtractWindowProps) {
  const { toast } = useApp();
  const [question, setQuestion] = useState<Question>();
  /** The result that the user has begun to check. */
  const [checked, setChecked] = useState<ExtractState["result"]>(null);
  const { result, drawing, note, priceBook, busy } = state;
  const view = viewOf(state);
  const picker = useFilePicker({ accept: EXTRACT_ACCEPT, multiple: true, onFiles: session.addFiles });

  const leave = () => {
    if (!view.asksBeforeClosing) return onClose();
    const message = "识别出来的内容和你核对过的地方还没有带入开单，现在关闭会丢失。";
    setQuestion({ title: "还没有带入开单", message, confirmText: "放弃并关闭", onConfirm: onClose });
  };
  /** Asks first where the step would throw away what the user has checked. */
  const guarded = (step: () => unknown) => () => {
    // Compares by identity. With no result, or one that the user has not touched, the step runs at
    // once; otherwise it waits in the question until confirmed.
    if (!result || checked !== result) return void step();
    const onConfirm = () => {
      setQuestion(undefined);
      step();
    };
    const message = "你已经核对或改过识别出来的内容，继续会从头再来。";
    setQuestion({ title: "放弃核对过的内容？", message, confirmText: "放弃并继续", onConfirm });
  };
  // The session starts over before the picker opens, so that picked files reach addFiles after the
  // reset and are not swept away by it.
  const changeFiles = () => {
    session.startOver();
    picker.pick();
  };

  // Runs at most twice for one draft. The first call does not replace typed work; if it is
  // refused, the user is asked, and the confirmed call comes back here with replacesTyped set to
  // true.
  const handOver = async (draft: OrderDraft, corrected?: { correctedFields: number }, replacesTyped = false) => {
    const outcome = await publishOrderDraftHandoff(draft, { replacesTyped });
    if (outcome !== "refused") {
      session.handedOff(draft, corrected);
      return onDone();
    }
    // A refusal even with leave to replace cannot be solved by asking again, so it ends in a
    // message and the window stays open with the draft's source intact.
    if (replacesTyped) {
      setQuestion(undefined);
      return toast("开单页现在不能接收草稿，请稍后再试", "error");
    }
    setQuestion({ ...replaceOrderQuestion(draft), onConfirm: () => handOver(draft, corrected, true) });
  };

  // Built once and placed above the intake, or passed as children into the drawing or review card,
  // so the same choice between drawings and documents stays at hand in each stage.
  const preflight = (
    <PreflightBar
      state={state}
      onDrawings={guarded(session.billAsDrawings)}
      onDocuments={guarded(session.readAsDocuments)}
      onManual={onClose}
    />
  );
  return (
    <Modal title="识别开单" size="wide" onClose={leave}>
      <div className="extract">
        {picker.input}
        {view.isTakingFiles && preflight}
        {view.isTakingFiles && (
          <IntakePane session={session} state={state} pickFiles={picker.pick} onManual={onClose} />
        )}
        {drawing && (
          <DrawingCard bundle={drawing} note={note} onUse={handOver} onRetry={changeFiles}>
            {preflight}
          </DrawingCard>
        )}
        {result && (
          <ReviewCard
            result={result}
            note={note}
            priceBook={priceBook}
            isBusy={busy}
            onChange={() => setChecked(result)}
            onUse={handOver}
            onRetry={guarded(changeFiles)}
          >
            {preflight}
            <RetryBar state={state} onRetry={guarded(session.retry)} onCancel={session.cancel} />
          </ReviewCard>
        )}
      </div>
      {question && <ConfirmDialog danger {...question} onCancel={() => setQuestion(undefined)} />}
    </Modal>
  );
}
