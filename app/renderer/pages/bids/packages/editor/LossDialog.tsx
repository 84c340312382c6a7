/*
 * Lists each quote by its code and title with its changes beneath, and turns the two ways out of a
 * confirm dialog into one yes-or-no answer. It keeps no state of its own: the caller decides when
 * it is shown and acts on the answer.
 */
import { ConfirmDialog } from "../../../../ui/ConfirmDialog";
import type { LostChanges } from "../packageWriter";

interface LossDialogProps {
  lost: readonly LostChanges[];
  /**
   * Gets true from the confirm button and false from cancelling, so a caller that waits is
   * answered either way.
   */
  answer: (isAgreed: boolean) => void;
}

/** Asks before a save puts quotes back that somebody has changed by themselves. */
export const LossDialog = ({ lost, answer }: LossDialogProps) => (
  <ConfirmDialog
    title="会改掉「客户报价」里的修改"
    danger
    confirmText="按报价包重写"
    onConfirm={() => answer(true)}
    onCancel={() => answer(false)}
    message={
      <>
        <p>这些报价单在「客户报价」里单独改过，保存报价包会按包里的内容重写：</p>
        {lost.map(({ quote: { id, code, title }, changes }) => (
          <div key={id}>
            <b>{`${code} ${title}`}</b>
            <ul>
              {changes.map((change) => (
                <li key={change}>{change}</li>
              ))}
            </ul>
          </div>
        ))}
      </>
    }
  />
);
