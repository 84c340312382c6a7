import { type ReactNode, useCallback, useMemo, useRef, useState } from "react";
import { accountNameOf } from "../../../core/accounts";
import { formatMoney, roundMoney } from "../../../core/basics/numbers";
import { accountDoubt, chooseAccount, choosePayMethod } from "../../../core/cashFlow";
import { purchaseTotals } from "../../../core/orderMath";
import type { DayBounds } from "../../../core/periods";
import { buildPurchaseItem, moneyPaid } from "../../../core/purchasing";
import type { Money } from "../../../core/records/common";
import type { Purchase, PurchasePayment } from "../../../core/records/purchasing";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { accountHint } from "../../../parts/accountHint";
import { AccountOptions, PayMethodOptions } from "../../../parts/choiceOptions";
import { EitherDialog } from "../../../parts/EitherDialog";
import { SaveDialog } from "../../../parts/SaveDialog";
import { SupplierChoice } from "../../../parts/SupplierChoice";
import { useDrawerDoubt } from "../../../parts/useDrawerDoubt";
import type { RecordEditor } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";
import { DateField } from "../../../ui/DateField";
import { goOnInDesk } from "../../../ui/enterKey";
import { Field } from "../../../ui/Field";
import { addAndGo } from "../../../ui/goToLine";
import { NumberInput } from "../../../ui/NumberInput";
import { SelectField } from "../../../ui/SelectField";
import { Hint, Sum } from "../../../ui/Sum";
import { TextField } from "../../../ui/TextField";
import { paidFromOthers, tellOtherAccount } from "../purchaseForm";
import { isStockBrokenOff, isStockLeftOut } from "../stockBooking";
import { PurchaseLines } from "./PurchaseLines";
import { type LessMoneyPaid, useSavePurchase } from "./useSavePurchase";

interface PurchaseEditorProps {
  editor: RecordEditor<Purchase>;
  /** The days that the page lists. */
  bounds: DayBounds;
  /** Saving brings cost and stock of the products up to date. */
  updatesStock: boolean;
  onUpdatesStock: (updatesStock: boolean) => void;
}

type FormProps = Pick<RecordEditor<Purchase>, "form" | "set">;

export function PurchaseEditor({ editor, bounds, updatesStock: isUsual, onUpdatesStock }: PurchaseEditorProps) {
  const { form, stored, change, set, close } = editor;
  const { latest } = useApp();
  const [isLeftOut, isBrokenOff] = useMemo(
    () => [isStockLeftOut, isStockBrokenOff].map((holds) => stored && holds(stored, (id) => latest("products", id))),
    [latest, stored],
  );
  // Goods that were left out on purpose are not booked unasked when somebody only pays for them.
  const [ownChoice, setOwnChoice] = useState(isLeftOut ? false : undefined);
  const updatesStock = ownChoice ?? isUsual;
  const sheet = useRef<HTMLDivElement>(null);
  const [movesOthers, setMovesOthers] = useState(false);
  const { saving, save, lessPaid, answer, untold, answerPaid, ...questions } = useSavePurchase(editor, {
    ...{ bounds, updatesStock, movesOthers, sheet },
  });
  const count = form.items.length;
  const addLine = useCallback(
    () =>
      addAndGo(
        () => change((current) => ({ ...current, items: [...current.items, buildPurchaseItem()] })),
        sheet.current,
        count,
      ),
    [change, count],
  );

  return (
    <SaveDialog
      title={stored ? `编辑进货单 ${stored.code}` : "新增进货单"}
      size="full"
      onClose={close}
      footNote={
        <>
          <label className="check">
            <input
              type="checkbox"
              checked={updatesStock}
              onChange={({ target: { checked } }) => (ownChoice === undefined ? onUpdatesStock : setOwnChoice)(checked)}
            />
            保存时同步更新货品成本价与库存
          </label>
          {!saving.failure && (isLeftOut || isBrokenOff) && (
            <small className="warn">{`有货品还没有计入，${updatesStock ? "" : "勾选后"}保存即补上`}</small>
          )}
        </>
      }
      saveText="保存进货单"
      saving={saving}
      onSave={save}
      onKeyDown={(event) => goOnInDesk(event, { sheet: sheet.current, count, onMore: addLine })}
    >
      <div className="beside purchase-editor">
        <div className="editor">
          <HeadFields form={form} set={set} />
          <PurchaseLines
            items={form.items}
            sheet={sheet}
            addLine={addLine}
            updatesStock={updatesStock}
            change={change}
            stored={stored}
          />
        </div>
        <section className="rail" aria-label="结算">
          <div className="rail-body">
            <MoneyFields form={form} set={set} change={change} stored={stored}>
              <OtherAccounts paid={paidFromOthers(form, stored)} areMoved={movesOthers} onMove={setMovesOthers} />
            </MoneyFields>
          </div>
        </section>
      </div>
      {untold !== undefined && (
        <EitherDialog
          title="钱付了吗？"
          choices={[
            ["还没付，记欠款", 0],
            [`已付 ${formatMoney(untold)}`, untold],
          ]}
          onChoose={answerPaid}
          onCancel={() => answerPaid()}
        >
          {`选了${form.payMethod}付款，「本次已付金额」没有填。`}
        </EitherDialog>
      )}
      {lessPaid?.day && (
        <EitherDialog
          title="已付的钱会变少"
          choices={[
            ["当初就没付", "corrected"],
            ["供货商现在退了钱", "now"],
          ]}
          prefersFirst={lessPaid.after < purchaseTotals(form.items).totalAmount}
          onChoose={answer}
          onCancel={() => answer()}
        >
          <LessPaid {...lessPaid} total={purchaseTotals(form.items).totalAmount} />
        </EitherDialog>
      )}
      {lessPaid && !lessPaid.day && (
        <ConfirmDialog
          danger
          title="已付的钱会变少"
          message={<LessPaid {...lessPaid} total={purchaseTotals(form.items).totalAmount} />}
          confirmText="减少并保存"
          onConfirm={() => answer("corrected")}
          onCancel={() => answer()}
        />
      )}
      {questions.lineQuestion}
      {questions.countedQuestion}
      {questions.paidTwiceQuestion}
    </SaveDialog>
  );
}

const LessPaid = ({ before, after, moved, movedNow, isElsewhere, day, total }: LessMoneyPaid & { total: Money }) => (
  <>
    <p>
      {`本单原来已付 ${formatMoney(before)} 元，保存后是 ${formatMoney(after)} 元：之前付的钱会少记 `}
      <b>{formatMoney(before - after)}</b>
      {" 元。"}
      {!day && moved && `账户余额会跟着变：${moved}。`}
    </p>
    {after > 0 && before + after <= total && (
      <p>{`这次又付了 ${formatMoney(after)} 元的话，请取消，把累计已付改成 ${formatMoney(before + after)}。`}</p>
    )}
    {day ? (
      <>
        <p>
          <b>供货商现在退了钱</b>：{`记在今天，${day} 付的钱不变${movedNow && `；${movedNow}`}。`}
        </p>
        <p>
          <b>当初就没付</b>：{`改 ${day} 的账${moved && `；${moved}`}。`}
        </p>
      </>
    ) : (
      <p>
        {isElsewhere
          ? "供货商的钱退到了这个账户，才点「减少并保存」；当初付款就选错了账户，请取消，先只改账户保存。"
          : "供货商退了钱，或者当初就没付，才点「减少并保存」。"}
      </p>
    )}
  </>
);

function HeadFields({ form, set }: FormProps) {
  const { currentUser } = useApp();
  const { supplierId, supplierName } = form;

  return (
    <div className="purchase-head whole">
      <Field label="供货商">
        <SupplierChoice
          isNeeded
          label="供货商"
          none="请选择供货商"
          chosen={supplierId}
          name={supplierName}
          onChange={(id, name) => id !== supplierId && set({ supplierId: id, supplierName: name })}
        />
      </Field>
      <DateField label="进货日期" value={form.date} onChange={(date) => set({ date })} />
      <TextField label="进货单号" digits value={form.code} onChange={(code) => set({ code })} />
      <TextField label="发票 / 单据号" digits value={form.invoiceNo} onChange={(invoiceNo) => set({ invoiceNo })} />
      <Field label="经手人">
        <input type="text" className="input" readOnly value={form.operatorName || currentUser?.name || ""} />
      </Field>
    </div>
  );
}

interface OtherAccountsProps {
  paid: readonly PurchasePayment[];
  areMoved: boolean;
  onMove: (areMoved: boolean) => void;
}

/** Money that another account has paid, and the way to put that right. */
function OtherAccounts({ paid, areMoved, onMove }: OtherAccountsProps) {
  const { accounts } = useApp();
  if (paid.length === 0) return null;
  const told = paid.map(
    ({ accountId, amount }) => `「${accountNameOf(accountId, accounts)}」付的 ${formatMoney(amount)}`,
  );
  return (
    <label className="check">
      <input type="checkbox" checked={areMoved} onChange={({ target }) => onMove(target.checked)} />
      {`${told.join("、")} 也改到这里`}
    </label>
  );
}

type MoneyFieldsProps = FormProps & Pick<RecordEditor<Purchase>, "change" | "stored"> & { children: ReactNode };

function MoneyFields({ form, set, change, stored, children }: MoneyFieldsProps) {
  const { accounts } = useApp();
  const { totalAmount } = purchaseTotals(form.items);
  const unpaid = roundMoney(totalAmount - form.paidAmount);
  const isOverpaid = unpaid < -MONEY_EPSILON;
  const paidLabel = stored ? "累计已付金额" : "本次已付金额";
  const overdrawn = useDrawerDoubt(form.accountId, form.paidAmount - (stored ? moneyPaid(stored) : 0));
  const doubt = accountDoubt(form, accounts) ?? overdrawn;
  return (
    <>
      <div className="due">
        <span>进货总额</span>
        <strong className="num">{formatMoney(totalAmount)}</strong>
      </div>
      <div className="take">
        <Sum label={paidLabel}>
          <span className="pay-buttons">
            <Button small onClick={() => set({ paidAmount: totalAmount })}>
              全额已付
            </Button>
            <Button small onClick={() => set({ paidAmount: 0 })}>
              全部挂账
            </Button>
          </span>
        </Sum>
        <NumberInput label={paidLabel} value={form.paidAmount} onChange={(paidAmount) => set({ paidAmount })} />
        {stored && <Hint text={`之前付的 ${formatMoney(moneyPaid(stored))} 也算在内`} />}
      </div>
      <Sum label={isOverpaid ? "供货商应退" : "未付金额"}>
        <b className={Math.abs(unpaid) > MONEY_EPSILON ? "num bad" : "num ok"}>{formatMoney(Math.abs(unpaid))}</b>
      </Sum>
      {isOverpaid && !stored && (
        <Hint text={totalAmount < 0 ? "退货请打开原进货单，改少数量" : "付旧账的钱请记到原单"} />
      )}
      <div className="pay-choice">
        <SelectField
          label="结算方式"
          value={form.payMethod}
          onChange={(text) => change((current) => choosePayMethod(current, text, accounts))}
        >
          <PayMethodOptions value={form.payMethod} />
        </SelectField>
        <SelectField
          label="付款账户"
          value={form.accountId}
          onChange={(accountId) => change((current) => chooseAccount(current, accountId, accounts))}
        >
          <AccountOptions value={form.accountId} />
        </SelectField>
      </div>
      {doubt ? (
        <small className="warn">{doubt}</small>
      ) : (
        <Hint
          text={tellOtherAccount(form, stored) || accountHint(form, "钱从哪个账户付出去的，用于每日对账", accounts)}
        />
      )}
      {children}
      <TextField
        label="备注"
        rows={2}
        placeholder="如：含运费 20 元，月底统一对账"
        value={form.remark}
        onChange={(remark) => set({ remark })}
      />
    </>
  );
}
