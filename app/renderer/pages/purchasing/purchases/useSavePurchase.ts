import { type RefObject, useRef, useState } from "react";
import { datePart, nowDateTime } from "../../../core/basics/dates";
import { newId } from "../../../core/basics/ids";
import { formatMoney, roundMoney } from "../../../core/basics/numbers";
import { trimmed } from "../../../core/basics/texts";
import { movedMoney } from "../../../core/cashFlow";
import { entriesOf, findCountedChange, tellSums } from "../../../core/countedMoney";
import { findUnpriced } from "../../../core/gifts";
import { refuseOtherMoney } from "../../../core/movedMoney";
import { findPaidTwice, tellPaidElsewhere } from "../../../core/paidElsewhere";
import { type DayBounds, tellUnlisted } from "../../../core/periods";
import { isPaidBackElsewhere, lastPaidOn, moneyPaid } from "../../../core/purchasing";
import type { DateText, DateTimeText, Money } from "../../../core/records/common";
import type { Purchase, PurchaseItem } from "../../../core/records/purchasing";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { useCountedQuestion } from "../../../parts/useCountedQuestion";
import { useDayBreak } from "../../../parts/useDayBreak";
import { useLineQuestion } from "../../../parts/useLineQuestion";
import { usePaidTwice } from "../../../parts/usePaidTwice";
import type { RecordEditor } from "../../../parts/useRecordEditor";
import { useSaving } from "../../../parts/useSaving";
import { shopTime } from "../../../state/shopTime";
import { useApp } from "../../../state/useApp";
import { finishPurchase, isPaymentUntold, proposePurchaseCode, tellMoneyBack } from "../purchaseForm";
import { bookGoods, type DearLine, findDearLines, linesLeftOut, withStockUpdate } from "../stockBooking";

/** What was paid before and what would be now. */
export interface LessMoneyPaid {
  before: Money;
  after: Money;
  /** What the accounts hold more for it; empty where the user is still asked about that. */
  moved: string;
  /** The same where the supplier pays it back now. */
  movedNow?: string;
  /** It comes back to an account that had not paid it. */
  isElsewhere: boolean;
  /** On which it was paid: only where the owner is asked whether it comes back now, as of an earlier purchase. */
  day?: DateText;
}

/** What becomes of the money that is paid less: it comes back now, or is corrected where it stands. */
export type TakesBack = "now" | "corrected";

const asPriced = (item: PurchaseItem) => ({ ...item, price: item.unitCost, spec: "" });

const tellDearLine = ({ line, item, price }: DearLine) =>
  `第 ${line + 1} 行「${trimmed(item.name)}」进货单价 ${formatMoney(item.unitCost)} 元，售价只有 ${formatMoney(price)} 元。`;

interface PurchaseSaving {
  /** The days that the list shows. */
  bounds: DayBounds;
  /** Saving brings cost and stock of the products up to date. */
  updatesStock: boolean;
  /** What other accounts have paid goes to the chosen one, too. */
  movesOthers: boolean;
  /** The scrolling part with the lines. */
  sheet: RefObject<HTMLElement | null>;
}

/** Stores the purchase, and after it what it brings to the products: both once, however often it is tried. */
export function useSavePurchase(
  editor: RecordEditor<Purchase>,
  { bounds, updatesStock, movesOthers, sheet }: PurchaseSaving,
) {
  const app = useApp();
  const {
    mode,
    isOwner,
    accounts,
    purchases,
    currentUser,
    latest,
    generateCode,
    savePurchase,
    saveProduct,
    markStocked,
    toast,
  } = app;
  const { form, stored, set, change, reread, tellOthers, close } = editor;
  const saving = useSaving();
  const { askCounted, countedQuestion } = useCountedQuestion();
  const { askPaidTwice, askAgain, paidTwiceQuestion } = usePaidTwice(form.id);
  const followOthers = () => {
    reread();
    const now = latest("purchases", form.id);
    // Of an earlier try only the answer was lost.
    const isOwn = now?.payments?.some(
      ({ createdAt, operatorId }) => createdAt === firstTry.current && operatorId === currentUser?.id,
    );
    const paid = stored && now && !isOwn && findPaidTwice(moneyPaid(stored), form.paidAmount, moneyPaid(now));
    if (!paid) return;
    const { payMethod, accountId } = form;
    const onOther = () =>
      change((current) => ({
        ...current,
        payMethod,
        accountId,
        paidAmount: roundMoney(current.paidAmount + paid.mine),
      }));
    askPaidTwice({ ...paid, told: tellPaidElsewhere(stored, now, accounts), onOther });
  };
  const priced = form.items.map(asPriced);
  const { areLinesMeant, areGiftsMeant, lineQuestion } = useLineQuestion({
    ...{ id: form.id, items: priced, record: "进货单", price: "进货单价", sheet },
  });
  const areCostsMeant = (dear: readonly DearLine[]) =>
    areLinesMeant(
      dear.map(({ line }) => line),
      (open) => ({
        title: "进价比售价高很多",
        texts: [
          ...dear.filter(({ line }) => open.includes(line)).map(tellDearLine),
          "买的是纸张、墨粉这类材料，请取消后改货品名称；单价没错，才接着保存：它会成为这个货品的成本价。",
        ],
        confirmText: "单价没错，保存",
      }),
    );
  const [proposed, setProposed] = useState({ code: form.code, date: form.date });
  const isBlank = !stored && form.code === proposed.code && form.items.every(({ name, amount }) => !name && !amount);
  useDayBreak(form.date, isBlank, (date) => {
    const code = proposePurchaseCode(purchases, date);
    setProposed({ code, date });
    set({ date, code });
  });
  const ownCode = useRef("");
  /** The same number is proposed on every computer of the shop: only the service, or this computer's mark, makes it the one. */
  const withOwnCode = async (purchase: Purchase): Promise<Purchase> => {
    if (stored || mode === "local" || purchase.code !== proposed.code) return purchase;
    while (ownCode.current < proposed.code) ownCode.current = await generateCode("JH", proposed.date);
    return { ...purchase, code: ownCode.current };
  };
  // The same until the purchase is stored: of an earlier try only the answer may have been lost.
  const mark = useRef(newId("stk"));
  const firstTry = useRef<DateTimeText>(undefined);
  /** The dialog stayed open after a lost answer, and another supplier's goods were typed over the purchase that had arrived. */
  const findEarlier = () => {
    const known = stored ? undefined : latest("purchases", form.id);
    return known && known.supplierId !== form.supplierId ? known : undefined;
  };
  const beginNext = (known: Purchase) =>
    saving.save(async () => {
      await bookGoods(known, { purchases, find: (id) => latest("products", id), saveProduct, markStocked });
      const code = proposePurchaseCode([known, ...purchases], form.date);
      setProposed({ code, date: form.date });
      set({ id: newId("pur"), code });
      ownCode.current = "";
      mark.current = newId("stk");
      firstTry.current = undefined;
      throw new Error(`刚才那张（${known.supplierName}）其实已经保存为 ${known.code}。这一张还没有保存，请再点一次`);
    });
  /** While the user is asked whether money came back. */
  const [lessPaid, setLessPaid] = useState<LessMoneyPaid | null>(null);
  /** While the user is asked whether this sum was paid. */
  const [untold, setUntold] = useState<Money>();
  const isPaymentClear = useRef(stored !== null);

  const save = async (takesBack?: TakesBack, typed = form) => {
    setLessPaid(null);
    if (askAgain()) return;
    const earlier = findEarlier();
    if (earlier) return void beginNext(earlier);
    const now = firstTry.current ?? nowDateTime();
    const finished = finishPurchase(typed, {
      ...{ accounts, currentUser, stored, now },
      isPaidBackNow: takesBack === "now",
      movesOthers,
    });
    if ("refusal" in finished) return saving.refuse(finished.refusal);
    const unpriced = findUnpriced({
      items: priced,
      stored: { items: (stored?.items ?? []).map(asPriced) },
    });
    if (!(await areGiftsMeant(unpriced, finished.purchase.totalAmount === 0))) return;
    const dear = updatesStock ? findDearLines(form.items, (id) => latest("products", id)) : [];
    if (!(await areCostsMeant(dear))) return;
    if (!isPaymentClear.current && isPaymentUntold(finished.purchase, accounts)) {
      return setUntold(finished.purchase.totalAmount);
    }
    const corrector = { user: currentUser, today: datePart(shopTime(app)), accounts };
    const refusal = stored && refuseOtherMoney(stored, finished.purchase, corrector);
    if (refusal) return saving.refuse(refusal);
    // Whoever pays the next part may type that part alone, and the payments before it would be gone.
    const before = stored ? moneyPaid(stored) : 0;
    const after = roundMoney(form.paidAmount);
    if (stored && before > MONEY_EPSILON && after < before && !takesBack) {
      const { usual, either } = findCountedChange(stored, finished.purchase, accounts);
      const moved = either ? "" : tellSums(isOwner ? usual.moved : usual.all, accounts);
      const isAskedAnyway = isOwner && either?.isPaidBack;
      if (!isAskedAnyway) {
        const isElsewhere = isPaidBackElsewhere(finished.purchase, stored);
        // Also where its account was counted since, today's money comes back as a return alone.
        const isOld = isOwner && !isElsewhere && (stored.date < corrector.today || usual.kept.size > 0);
        const back = isOld && finishPurchase(form, { accounts, currentUser, stored, now, isPaidBackNow: true });
        const movedNow =
          back && "purchase" in back
            ? tellSums(findCountedChange(stored, back.purchase, accounts).usual.moved, accounts)
            : "";
        return setLessPaid({ before, after, moved, movedNow, isElsewhere, ...(isOld && { day: lastPaidOn(stored) }) });
      }
    }
    const find = (id: string) => latest("products", id);
    let purchase = withStockUpdate(finished.purchase, stored, find, updatesStock ? mark.current : "");
    let isStored = false;
    let isKept = false;
    const isSaved = await saving.save(
      async () => {
        purchase = await withOwnCode(purchase);
        const answered = await askCounted(stored, purchase);
        if (!answered) return false;
        isKept = answered.isKept;
        firstTry.current = now;
        await savePurchase(answered.record, stored);
        isStored = true;
        await answered.settle();
        mark.current = newId("stk");
        if (updatesStock) await bookGoods(purchase, { purchases, find, saveProduct, markStocked });
        return true;
      },
      (message) =>
        isStored ? `进货单已保存，但货品的成本与库存没有全部更新，请再保存一次。原因：${message}` : tellOthers(message),
    );
    const arrived = isSaved ? undefined : findEarlier();
    if (arrived) return void beginNext(arrived);
    if (!isSaved) return followOthers();
    const saved = `进货单 ${purchase.code} 已保存，金额 ${formatMoney(purchase.totalAmount)} 元`;
    toast(saved + tellUnlisted(bounds, purchase.date));
    if (!isKept) for (const text of tellMoneyBack(purchase, stored, corrector)) toast(text, "info");
    // What was paid stayed the same: only its accounts were put right.
    const isMoved = stored && !isKept && moneyPaid(stored) === moneyPaid(purchase);
    const moved = isMoved ? tellSums(movedMoney(entriesOf(stored), entriesOf(purchase)), accounts) : "";
    if (moved) toast(moved, "info");
    const leftOut = updatesStock && !stored ? linesLeftOut(form.items, find) : [];
    if (leftOut.length > 0) toast(`${leftOut.join("；")}：没有更新成本与库存`, "info");
    close();
  };
  return {
    saving,
    save: () => save(),
    lessPaid,
    untold,
    /** Without a sum the user goes back to the form. */
    answerPaid: (paidAmount?: Money) => {
      setUntold(undefined);
      if (paidAmount === undefined) return;
      isPaymentClear.current = true;
      set({ paidAmount });
      void save(undefined, { ...form, paidAmount });
    },
    lineQuestion,
    countedQuestion,
    paidTwiceQuestion,
    answer: (takesBack?: TakesBack) => (takesBack ? void save(takesBack) : setLessPaid(null)),
  };
}
