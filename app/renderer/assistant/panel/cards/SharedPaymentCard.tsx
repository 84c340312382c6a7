/*
 * Shows a payment draft as a few facts, a note and two buttons. A hook tells from the draft
 * whether it is booked, and that one flag sets the slip's state, locks the main button and swaps
 * its caption. Nothing is written here: sharing out and dismissing are both handed to the caller's
 * callbacks.
 */
import { formatMoney } from "../../../core/basics/numbers";
import { Button } from "../../../ui/Button";
import type { PaymentDraft } from "../../answers/assistantReply";
import { BoldText } from "../../slips/BoldText";
import { Slip } from "../../slips/Slip";
import { DismissButton } from "./BookingFoot";
import { Facts } from "./Facts";
import { useIsBooked } from "./useDraftBooking";

interface SharedPaymentCardProps {
  draft: PaymentDraft;
  /** Leads to where it is shared out and booked. */
  onShare: () => void;
  onDismiss: () => void;
}

/** A payment for several orders. */
export function SharedPaymentCard({ draft, onShare, onDismiss }: SharedPaymentCardProps) {
  const isBooked = useIsBooked(draft);
  // The draft may come without order ids. The empty default then lets the card say 0 张 instead of
  // failing on the length.
  const { amount, date, payerName, note, orderIds = [] } = draft;
  return (
    <Slip state={isBooked ? "over" : undefined}>
      <Facts
        facts={[
          { label: "客户", value: payerName },
          { label: "到账金额", value: formatMoney(amount) },
          { label: "到账日期", value: date },
          { label: "未结的单", value: `${orderIds.length} 张` },
        ]}
      />
      <p className="slip-note">
        <BoldText text={note} />
      </p>
      <div className="slip-foot">
        <Button
          kind={isBooked ? undefined : "primary"}
          className={isBooked ? "done" : undefined}
          icon="check"
          disabled={isBooked}
          onClick={onShare}
        >
          {isBooked ? "已登记收款" : "核对各单并收款"}
        </Button>
        <DismissButton onDismiss={onDismiss} />
      </div>
    </Slip>
  );
}
