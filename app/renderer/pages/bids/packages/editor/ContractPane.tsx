/*
 * Lets the user add, choose, export and remove the contracts of a package draft, and fill in the
 * chosen one. The list is read from the draft on each render, and changes go back through edit and
 * withContracts, so this pane stores nothing but whether the removal dialog is open. The chosen
 * place belongs to the parent: it comes in as selected and is moved with onSelect. Without a
 * contract, only the buttons for a first one are drawn; otherwise ContractFields edits the
 * contract at that place.
 */
import { useState } from "react";
import { formatMoney } from "../../../../core/basics/numbers";
import { trimmed } from "../../../../core/basics/texts";
import type { BidContract, ContractTemplateKey } from "../../../../core/records/bids";
import {
  contractQuote,
  contractTemplateLabel,
  contractTitle,
  findContractTemplate,
  mainContract,
  newBidContract,
  newSupplementContract,
  packageContracts,
} from "../../../../documents/bids/contracts";
import { useApp } from "../../../../state/useApp";
import { Button } from "../../../../ui/Button";
import { ConfirmDialog } from "../../../../ui/ConfirmDialog";
import { onFirstPress } from "../../../../ui/firstPress";
import { Tag } from "../../../../ui/Tag";
import { typedContractAmount } from "../contractChecks";
import { ContractFields } from "./ContractFields";
import { type EditForm, type PackageForm, withContracts } from "./packageForm";
import type { PackageExports } from "./usePackageExports";
import type { PackageAction } from "./useSavePackage";

/**
 * Offered only while the package has no contract. Each entry pairs the template with its button
 * text, and the template's hint becomes the tooltip.
 */
const NEW_CONTRACTS: readonly (readonly [ContractTemplateKey, string])[] = [
  ["gov-print", "新建政府采购合同"],
  ["frame-print", "新建装订合同"],
  ["ad-production", "新建广告制作合同"],
  ["year-frame", "新建年度框架协议"],
];

/**
 * A supplement has a template too, so the kind must be asked first or it would be labelled like a
 * main contract.
 */
const labelOf = ({ kind, template }: BidContract) =>
  kind === "supplement" ? "补充协议" : contractTemplateLabel(template);

interface ContractPaneProps {
  form: PackageForm;
  edit: EditForm;
  /** The place of the contract on the page; past the last one it is the last. */
  selected: number;
  onSelect: (place: number) => void;
  busy: PackageAction | null;
  exports: PackageExports;
}

/** The contracts that go with the package, one of them to be filled in. */
export function ContractPane({ form, edit, selected, onSelect, busy, exports }: ContractPaneProps) {
  const { quotes, can } = useApp();
  const [isRemoving, setRemoving] = useState(false);
  const { draft, rows } = form;
  const contracts = packageContracts(draft);
  // Holds the place within the list: selected 5 with two contracts gives 1. An empty list gives
  // -1, which leaves the contract undefined and leads to the page for a first one.
  const place = Math.min(selected, contracts.length - 1);
  const contract = contracts[place];
  // Replaces the whole list of contracts, while the rest of the draft is taken from its current
  // state.
  const write = (next: readonly BidContract[]) => edit((current) => ({ draft: withContracts(current.draft, next) }));
  const add = (added: BidContract) => {
    write([...contracts, added]);
    // The old length is the place of the contract just appended: with two contracts before, the
    // new one stands at 2.
    onSelect(contracts.length);
  };

  if (!contract) {
    return (
      <div className="bid-pane">
        <section className="bid-first-contract">
          <p>
            <b>合同</b>
            <span className="muted">还没建合同。建了以后可以单独导出 PDF / Word，也可以勾进完整包。</span>
          </p>
          {NEW_CONTRACTS.map(([template, label]) => (
            <Button
              key={template}
              disabled={busy !== null}
              title={findContractTemplate(template).hint}
              onClick={onFirstPress(() => add(newBidContract(draft, template)))}
            >
              {label}
            </Button>
          ))}
        </section>
      </div>
    );
  }

  const addSupplement = () => {
    // A supplement belongs to the main contract whichever one is open; the open one serves only if
    // no main contract is found.
    const base = mainContract(draft) ?? contract;
    // The amount is set last so that it wins over what newSupplementContract put there. It follows
    // the prices now on the page, so the supplement starts from the base contract's present total.
    add({ ...newSupplementContract(draft, base), amountYuan: typedContractAmount(draft, base, rows) });
  };
  // What was begun by mistake is nothing of the shop's yet.
  const mayRemove = can("deleteRecords") || place >= packageContracts(form.stored.draft).length;
  // Runs from the dialog, which is drawn only while mayRemove holds. With one stored contract and
  // no right to delete, place 1 may be removed, since it was added after the last save, but place
  // 0 may not.
  const remove = () => {
    setRemoving(false);
    write(contracts.filter((_, index) => index !== place));
    // Moves to the contract before the removed one: removing place 2 selects 1, and removing place
    // 0 stays at 0.
    onSelect(Math.max(0, place - 1));
  };
  // Looked up only when the amount follows the quote. If a quote is found, its total is the one
  // shown; otherwise, and for a hand-typed amount, typedContractAmount supplies the figure.
  const savedQuote = contract.useSlotAmount ? contractQuote(draft, contract, quotes) : undefined;
  const amount = savedQuote?.totalAmount ?? typedContractAmount(draft, contract, rows);

  // The fields are keyed by place, so choosing another contract mounts them afresh and nothing
  // held inside a box carries over. The export, supplement and remove buttons are disabled while
  // an action is running.
  return (
    <div className="bid-pane">
      <header className="bid-contract-head">
        <b>合同（{contracts.length} 份）</b>
        <Tag>{labelOf(contract)}</Tag>
        <span className="muted">合同金额 {formatMoney(amount)}</span>
        <span className="spacer" />
        <Button small disabled={busy !== null} onClick={() => exports.contractPdf(contract)}>
          {busy === "contractPdf" ? "生成中…" : "导出这份 PDF"}
        </Button>
        <Button small disabled={busy !== null} onClick={() => exports.contractWord(contract)}>
          {busy === "contractWord" ? "生成中…" : "导出这份 Word"}
        </Button>
        <Button small disabled={busy !== null} onClick={onFirstPress(addSupplement)}>
          加补充协议
        </Button>
        {mayRemove && (
          <Button small className="remove" disabled={busy !== null} onClick={() => setRemoving(true)}>
            删除这份
          </Button>
        )}
      </header>
      <div className="choices" role="group" aria-label="选择合同">
        {contracts.map((each, index) => (
          <button
            key={index}
            type="button"
            className={index === place ? "choice active" : "choice"}
            aria-pressed={index === place}
            onClick={() => onSelect(index)}
          >
            {index + 1}. {labelOf(each)}
            {trimmed(each.contractNo) && ` · ${trimmed(each.contractNo)}`}
          </button>
        ))}
      </div>
      <ContractFields
        key={place}
        draft={draft}
        rows={rows}
        contract={contract}
        change={(change) =>
          edit((current) => ({
            draft: withContracts(
              current.draft,
              packageContracts(current.draft).map((each, index) => (index === place ? change(each) : each)),
            ),
          }))
        }
      />
      {isRemoving && mayRemove && (
        <ConfirmDialog
          danger
          title="删除合同"
          message={`确定删除第 ${place + 1} 份「${contractTitle(draft, contract)}」？保存报价包后就找不回来了。`}
          confirmText="删除"
          onConfirm={remove}
          onCancel={() => setRemoving(false)}
        />
      )}
    </div>
  );
}
