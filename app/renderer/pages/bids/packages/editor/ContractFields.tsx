/*
 * Draws the form for one contract of a bid package and reports each edit as a function from the
 * current contract to the next. It keeps no state of its own: values come in with the contract and
 * leave through change, which ContractPane applies to the draft. The contract decides which boxes
 * appear: its kind brings the supplement's boxes, isFactPrinted the facts and printedTerms the
 * terms. Fallback values are shown only as placeholders, so an empty box stays empty in the data.
 */
import { formatMoney } from "../../../../core/basics/numbers";
import { slotLetter } from "../../../../core/bids/bidSubjects";
import type { BidContract, BidPackage } from "../../../../core/records/bids";
import {
  CONTRACT_TEMPLATES,
  contractTitle,
  DEFAULT_BREACH_RATE,
  DEFAULT_DELIVERY_DAYS,
  DEFAULT_DELIVERY_MODE,
  DEFAULT_DISPUTE_TEXT,
  defaultPaymentText,
  isFactPrinted,
  printedTerms,
  resolvePartyA,
  switchContractTemplate,
} from "../../../../documents/bids/contracts";
import { useApp } from "../../../../state/useApp";
import { Button } from "../../../../ui/Button";
import { DateField } from "../../../../ui/DateField";
import { NumberField } from "../../../../ui/NumberField";
import { SelectField } from "../../../../ui/SelectField";
import { TextField } from "../../../../ui/TextField";
import { typedContractAmount } from "../contractChecks";
import type { BidPriceRow } from "../priceRows";
import { slotName } from "../slotQuote";

interface ContractFieldsProps {
  draft: BidPackage;
  /**
   * Read only for the quote total beside the checkbox; the form never changes these rows.
   */
  rows: readonly BidPriceRow[];
  contract: BidContract;
  /**
   * Takes a function and not a finished contract, so the owner can apply the edit to whatever the
   * contract is by then. Handing over a whole contract from this render could undo an edit made in
   * between.
   */
  change: (change: (contract: BidContract) => BidContract) => void;
}

/** What one contract says. There is a box for everything that its paper prints, showing what an empty one comes to. */
export function ContractFields({ draft, rows, contract, change }: ContractFieldsProps) {
  const { customers } = useApp();
  const { kind, template } = contract;
  // Besides adding the two boxes for the base number and the changes, this relabels the hand-typed
  // amount as the total after the change and hides the button that restores the default terms.
  const isSupplement = kind === "supplement";
  // Lays the given fields over the current contract and leaves the rest as they are. Choosing a
  // template and restoring the default terms do not use it, because there the new values are
  // worked out from the current contract.
  const set = (fields: Partial<BidContract>) => change((current) => ({ ...current, ...fields }));
  // A term that is undefined hides its box, and any other value becomes the placeholder. The tests
  // below compare with undefined and not for truth, so a term of 0 or an empty text still gets its
  // box.
  const terms = printedTerms(contract);
  // The three typed fields are passed as blanks on purpose: the result is then what applies when
  // nothing is typed, which is what the placeholders have to show. With the real contract the hint
  // would merely repeat the box. Where nothing is found, a fixed text takes the place of the hint.
  const partyA = resolvePartyA(draft, { partyALeader: "", partyAAddress: "", partyAPhone: "" }, customers);
  // Forces the quote total even while the amount is typed by hand, so the checkbox can say what
  // ticking it would give. With 5000 typed and lines adding up to 4800, its label shows 4800 while
  // the box below keeps 5000. contractChecks compares the typed amount with this same sum.
  const slotAmount = typedContractAmount(draft, { ...contract, useSlotAmount: true }, rows);

  // Some details to keep when changing the form: the firm is stored as its position among the
  // quotes, so the select turns it into text and back with Number. The title's placeholder is
  // worked out with a blank title, or it would echo the typed one. Unticking the quote total only
  // flips the flag, so an amount typed earlier comes back with its box. Restoring defaults
  // overwrites payment, days and breach rate; "gov-print" also gets the default dispute text and
  // keeps its delivery mode, while the others get a blank dispute and the default mode.
  return (
    <div className="editor">
      {isSupplement && (
        <>
          <TextField
            tight
            label="原合同编号"
            hint="补充协议引用哪一份主合同"
            value={contract.baseNo ?? ""}
            onChange={(baseNo) => set({ baseNo })}
          />
          <TextField
            tight
            className="w4"
            label="变更事项（正文）"
            hint="写清增项 / 减项 / 金额调整 / 工期变更"
            rows={2}
            value={contract.changeText ?? ""}
            onChange={(changeText) => set({ changeText })}
          />
        </>
      )}
      <SelectField
        label="合同模板"
        value={template}
        onChange={(next) => change((current) => switchContractTemplate(current, next))}
      >
        {CONTRACT_TEMPLATES.map(({ key, label }) => (
          <option key={key} value={key}>
            {label}
          </option>
        ))}
      </SelectField>
      <SelectField
        label="乙方（取包内哪一家）"
        value={String(contract.slotIndex)}
        onChange={(place) => set({ slotIndex: Number(place) })}
      >
        {draft.quotes.map((slot, index) => (
          <option key={slot.subjectId} value={index}>
            {slotLetter(index)} · {slotName(slot)}
          </option>
        ))}
      </SelectField>
      <TextField
        tight
        label="合同名称"
        hint="留空按模板自动命名"
        maxLength={80}
        placeholder={contractTitle(draft, { ...contract, title: "" })}
        value={contract.title}
        onChange={(title) => set({ title })}
      />
      <TextField
        label="合同编号"
        maxLength={60}
        value={contract.contractNo}
        onChange={(contractNo) => set({ contractNo })}
      />
      {isFactPrinted(contract, "planNo") && (
        <TextField
          label="采购计划备案号（可选）"
          maxLength={60}
          value={contract.planNo}
          onChange={(planNo) => set({ planNo })}
        />
      )}
      {isFactPrinted(contract, "signPlace") && (
        <TextField
          label="签订地点"
          maxLength={60}
          value={contract.signPlace}
          onChange={(signPlace) => set({ signPlace })}
        />
      )}
      <DateField optional label="签订日期" value={contract.signDate} onChange={(signDate) => set({ signDate })} />
      {isFactPrinted(contract, "partyALeader") && (
        <TextField
          label="甲方负责人（可选）"
          maxLength={30}
          placeholder={partyA.leader || "留空不印"}
          value={contract.partyALeader}
          onChange={(partyALeader) => set({ partyALeader })}
        />
      )}
      {isFactPrinted(contract, "partyAAddress") && (
        <TextField
          label="甲方地址（可选）"
          maxLength={80}
          placeholder={partyA.address || "留空用客户档案"}
          value={contract.partyAAddress}
          onChange={(partyAAddress) => set({ partyAAddress })}
        />
      )}
      {isFactPrinted(contract, "partyAPhone") && (
        <TextField
          label="甲方电话（可选）"
          maxLength={30}
          placeholder={partyA.phone || "留空不印"}
          value={contract.partyAPhone}
          onChange={(partyAPhone) => set({ partyAPhone })}
        />
      )}
      {isFactPrinted(contract, "periodFrom") && (
        <>
          <DateField
            optional
            label="合同期限（起）"
            value={contract.periodFrom}
            onChange={(periodFrom) => set({ periodFrom })}
          />
          <DateField
            optional
            label="合同期限（止）"
            value={contract.periodTo}
            onChange={(periodTo) => set({ periodTo })}
          />
        </>
      )}
      {terms.deliveryDays !== undefined && (
        <NumberField
          label="交货工作日"
          decimals={0}
          allowNegative={false}
          placeholder={String(terms.deliveryDays)}
          value={contract.deliveryDays}
          onChange={(deliveryDays) => set({ deliveryDays })}
        />
      )}
      {terms.breachRate !== undefined && (
        <NumberField
          label="违约比例（%）"
          allowNegative={false}
          placeholder={String(terms.breachRate)}
          value={contract.breachRate}
          onChange={(breachRate) => set({ breachRate })}
        />
      )}
      {terms.deliveryMode !== undefined && (
        <TextField
          label="交货方式"
          maxLength={30}
          placeholder={terms.deliveryMode}
          value={contract.deliveryMode}
          onChange={(deliveryMode) => set({ deliveryMode })}
        />
      )}
      <hr />
      {terms.paymentText !== undefined && (
        <TextField
          className="w3"
          label="付款方式"
          rows={3}
          placeholder={terms.paymentText}
          value={contract.paymentText}
          onChange={(paymentText) => set({ paymentText })}
        />
      )}
      {terms.dispute !== undefined && (
        <TextField
          className="w3"
          label="争议解决"
          rows={3}
          placeholder={terms.dispute}
          value={contract.dispute}
          onChange={(dispute) => set({ dispute })}
        />
      )}
      <TextField
        tight
        className="w3"
        label="备注（可选）"
        hint="印在合同末尾"
        rows={3}
        value={contract.note}
        onChange={(note) => set({ note })}
      />
      <hr />
      <label className="check w3">
        <input
          type="checkbox"
          checked={contract.useSlotAmount}
          onChange={({ target }) => set({ useSlotAmount: target.checked })}
        />
        金额取乙方报价合计（{formatMoney(slotAmount)}）
      </label>
      {!contract.useSlotAmount && (
        <NumberField
          money
          label={isSupplement ? "变更后合同金额（元）" : "合同金额（元）"}
          hint={isSupplement ? "填变更后的总额，不是增加的部分" : undefined}
          allowNegative={false}
          value={contract.amountYuan}
          onChange={(amountYuan) => set({ amountYuan })}
        />
      )}
      {!isSupplement && (
        <Button small className="w1" onClick={() => change(withDefaultTerms)}>
          恢复默认条款
        </Button>
      )}
      <p className="note whole">
        合同 A4 竖版，{pageCountOf(contract)}{" "}
        页；服务内容表取乙方报价单明细；补充协议默认引主合同编号与金额，可单独导出，也会跟完整包一起出。
      </p>
    </div>
  );
}

/**
 * Feeds only the note at the foot of the form. The counts are fixed and not measured from the
 * paper, so a change of layout has to be followed here by hand.
 */
const pageCountOf = ({ kind, template }: BidContract) => {
  // The kind is tested first because a supplement carries a template as well: one on "gov-print"
  // counts 1 page, not 4.
  if (kind === "supplement") return 1;
  // Every other template falls under 2, so a new one of another length needs a case of its own.
  return template === "gov-print" ? 4 : 2;
};

/** As a new contract on this template begins. */
const withDefaultTerms = (contract: BidContract): BidContract => ({
  ...contract,
  paymentText: defaultPaymentText(contract.template),
  deliveryDays: DEFAULT_DELIVERY_DAYS,
  breachRate: DEFAULT_BREACH_RATE,
  ...(contract.template === "gov-print"
    ? { dispute: DEFAULT_DISPUTE_TEXT }
    : { dispute: "", deliveryMode: DEFAULT_DELIVERY_MODE }),
});
