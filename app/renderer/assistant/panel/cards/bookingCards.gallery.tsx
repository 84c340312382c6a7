/*
 * Draws the expense and payment cards in the states that need a look: ordinary, refused,
 * incomplete, and with very long text. Two base drafts are varied by small helpers, and
 * stand-alone confirm functions play the part of booking, either with a success text or with
 * undefined for a refusal. The two watched cards keep what was confirmed in their own state and
 * print it below, so that the result of a click can be seen.
 */
import { useState } from "react";
import { Button } from "../../../ui/Button";
import type { ExpenseDraft, PaymentDraft } from "../../answers/assistantReply";
import { ExpenseDraftCard } from "./ExpenseDraftCard";
import { PaymentDraftCard } from "./PaymentDraftCard";
import { Showcase } from "./Showcase";

export const title = "助手：记账与收款卡片";

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
/**
 * The delay leaves time to see the card while its booking is under way.
 */
const book = async () => {
  await wait(800);
  return "已记账";
};
/**
 * Resolves to undefined instead of throwing; that is how a refusal is told apart from the text of
 * a booking that worked.
 */
const refuse = async () => {
  await wait(400);
  return undefined;
};

const EXPENSE: ExpenseDraft = {
  id: "expdraft_ordinary",
  date: "2026-12-31",
  category: "水电费",
  amount: 326,
  payee: "供电局",
  supplierId: "",
  accountId: "acc_2",
  payMethod: "账户支付",
  settled: true,
  invoiceNo: "",
  remark: "交了电费326元",
  missing: [],
  note: "金额、类别、收款方都可以在卡上改；点「确认记账」才写入。",
  source: "local",
};
/**
 * The id comes after the fields, so it always follows the state name. The watched draft passes no
 * fields at all and differs from the base draft by its id alone.
 */
const expense = (state: string, fields: Partial<ExpenseDraft>): ExpenseDraft => ({
  ...EXPENSE,
  ...fields,
  id: `expdraft_${state}`,
});

/**
 * Of 2480 yuan, 1000 are paid already and 1480 are still owed.
 */
const CANDIDATE = {
  orderId: "ord_1",
  code: "GD2612290014",
  customerName: "启明小学",
  businessDate: "2026-12-29",
  totalAmount: 2480,
  unpaidAmount: 1480,
  payMethod: "微信",
  score: 18,
};
/**
 * The amount equals what the selected order owes, so the ordinary state has nothing left over. The
 * third candidate owes only 30 and has a lower score; the stranger's payment below selects it.
 */
const PAYMENT: PaymentDraft = {
  id: "paydraft_ordinary",
  amount: 1480,
  date: "2026-12-31",
  payMethod: "微信",
  payerName: "启明小学",
  accountId: "acc_2",
  note: "",
  refNo: "4200002518202612318829",
  candidates: [
    CANDIDATE,
    {
      ...CANDIDATE,
      orderId: "ord_2",
      code: "GD2612180006",
      customerName: "启明小学教务处",
      businessDate: "2026-12-18",
      totalAmount: 2360,
      unpaidAmount: 2360,
    },
    { ...CANDIDATE, orderId: "ord_3", code: "GD2612300009", customerName: "老王面馆", unpaidAmount: 30, score: 6 },
  ],
  selectedOrderId: "ord_1",
  missing: [],
  source: "local",
  mark: { id: "pay_1", createdAt: "2026-12-31 10:00:00" },
};
/**
 * Fields are laid over the base draft whole: a state that passes candidates replaces the entire
 * list, not single entries.
 */
const payment = (state: string, fields: Partial<PaymentDraft>): PaymentDraft => ({
  ...PAYMENT,
  ...fields,
  id: `paydraft_${state}`,
});

/**
 * Used as payee, payer and customer and inside notes, to see how the cards cope with a name that
 * does not fit on one line.
 */
const LONG = "恒丰纸业（集团）有限责任公司华东区图文耗材销售服务中心第二分公司";

/** Books at most 500 yuan, tells what was written, and can be drawn anew at any time. */
function WatchedExpense({ draft }: { draft: ExpenseDraft }) {
  // Serves as the key of the card. Raising it makes React mount a new card from the same draft,
  // while the written amounts stay, since they are kept outside of it.
  const [round, setRound] = useState(0);
  const [written, setWritten] = useState<number[]>([]);
  const confirm = async ({ amount }: ExpenseDraft) => {
    await wait(500);
    // Exactly 500 is still booked. The draft starts at 326, so the amount has to be raised on the
    // card to see the refusal.
    if (amount > 500) return undefined;
    // Adds to the latest list rather than to the one from before the wait, so two bookings that
    // overlap are both kept.
    setWritten((old) => [...old, amount]);
    return "已记账";
  };
  return (
    <>
      <ExpenseDraftCard key={round} draft={draft} onConfirm={confirm} />
      <p className="row">
        <Button small onClick={() => setRound(round + 1)}>
          重画
        </Button>
        <output>写入：{written.join("、") || "无"}</output>
      </p>
    </>
  );
}

/** Tells what is booked on which order. */
function WatchedPayment() {
  const [booked, setBooked] = useState("无");
  const confirm = async ({ selectedOrderId, amount }: PaymentDraft) => {
    // Keeps the last booking only; a second one replaces the text.
    setBooked(`${selectedOrderId} ${amount}`);
    return "已收款";
  };
  return (
    <>
      <PaymentDraftCard draft={PAYMENT} onConfirm={confirm} onDismiss={() => undefined} />
      <output>入账：{booked}</output>
    </>
  );
}

/**
 * The last payment brings 2000 for a debt of 1480, which is 520 too much, together with the long
 * names.
 */
export const Section = () => (
  <>
    <Showcase
      cards={{
        平常: <ExpenseDraftCard draft={EXPENSE} onConfirm={book} onDismiss={() => undefined} />,
        "500 元以上被拒": <WatchedExpense draft={expense("watched", {})} />,
        缺内容: (
          <ExpenseDraftCard
            draft={expense("missing", { amount: 0, payee: "", accountId: "", missing: ["金额", "收款方"] })}
            onConfirm={refuse}
          />
        ),
        拿不准又很长: (
          <ExpenseDraftCard
            draft={expense("unsure", {
              amount: 1234567.89,
              payee: LONG,
              category: "从前的类别",
              invoiceNo: "26442000000118273645",
              unsure: ["amount", "date", "party", "category"],
              note: `${EXPENSE.note}已关联供货商「${LONG}」。`,
            })}
            onConfirm={book}
          />
        ),
      }}
    />
    <Showcase
      cards={{
        平常: <WatchedPayment />,
        陌生人付款: (
          <PaymentDraftCard
            draft={payment("stranger", { amount: 500, payerName: "", selectedOrderId: "ord_3", unsure: ["payMethod"] })}
            onConfirm={refuse}
            onDismiss={() => undefined}
          />
        ),
        没有单据: (
          <PaymentDraftCard
            draft={payment("none", {
              amount: 0,
              candidates: [],
              selectedOrderId: "",
              refNo: "",
              accountId: "",
              missing: ["金额", "未结单据"],
            })}
            onConfirm={refuse}
          />
        ),
        多付又很长: (
          <PaymentDraftCard
            draft={payment("long", {
              amount: 2000,
              payerName: LONG,
              note: `备注：${LONG}十二月份的打印费`,
              candidates: [{ ...CANDIDATE, customerName: LONG }],
            })}
            onConfirm={book}
          />
        ),
      }}
    />
  </>
);
