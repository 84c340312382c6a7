import { useRef, useState } from "react";
import { formatMoney } from "../../../core/numbers";
import type { Purchase } from "../../../core/records/purchasing";
import type { RecordEditor } from "../../../parts/useRecordEditor";
import { useSaving } from "../../../parts/useSaving";
import { isSameChange } from "../../../state/recordEdits";
import { useApp } from "../../../state/useApp";
import { finishPurchase, withFreeCode } from "../purchaseForm";
import { createStockBooker } from "../stockBooking";

/** Stores the purchase, and after it what it brings to the products: both once, however often it is tried. */
export function useSavePurchase(editor: RecordEditor<Purchase>, updatesStock: boolean) {
  const { accounts, purchases, currentUser, latest, savePurchase, saveProduct, toast } = useApp();
  const { form, stored, reread, close } = editor;
  const saving = useSaving();
  const [book, setBook] = useState(() => createStockBooker(stored?.items));
  const [proposedCode] = useState(form.code);
  const tries = useRef<Purchase[]>([]);

  /** Whoever else has changed the purchase has booked what it then held. */
  const adoptOthers = ({ id }: Purchase) => {
    const now = latest("purchases", id);
    // Of an earlier try only the answer may have been lost: nothing of it is booked yet.
    if (now && now !== stored && !tries.current.some((sent) => isSameChange(sent, now))) {
      setBook(() => createStockBooker(now.items));
    }
  };

  const save = async () => {
    const finished = finishPurchase(form, { accounts, currentUser, stored });
    if ("refusal" in finished) return toast(finished.refusal, "error");
    const purchase = stored ? finished.purchase : withFreeCode(finished.purchase, proposedCode, purchases);
    let isStored = false;
    const isSaved = await saving.save(
      async () => {
        tries.current.push(purchase);
        await savePurchase(purchase, stored);
        isStored = true;
        if (updatesStock) await book(purchase.items, { find: (id) => latest("products", id), saveProduct });
      },
      (message) =>
        isStored ? `进货单已保存，但货品的成本与库存没有全部更新，请再保存一次。原因：${message}` : message,
    );
    if (!isSaved) {
      if (!isStored) adoptOthers(purchase);
      return reread();
    }
    toast(`进货单 ${purchase.code} 已保存，金额 ${formatMoney(purchase.totalAmount)} 元`);
    close();
  };
  return { saving, save };
}
