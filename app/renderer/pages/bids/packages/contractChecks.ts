/*
 * Works out what the contracts of a bid package still lack before they can be printed and signed.
 * contractChecks passes each contract to checkContract and joins the findings into one flat list,
 * contract by contract, errors and warnings mixed. Amounts go through typedContractAmount, which
 * reads the price rows it is given and not a stored total; the contract editor calls it too, so
 * the page and the checks add up alike. Nothing here changes the package.
 */
import { formatFixed, roundMoney } from "../../../core/basics/numbers";
import { trimmed } from "../../../core/basics/texts";
import type { BidContract, BidPackage } from "../../../core/records/bids";
import type { Money } from "../../../core/records/common";
import { contractSubject, isFactPrinted, packageContracts } from "../../../documents/bids/contracts";
import { type BidCheck, type CheckedLine, type CheckInput, error, isBlank, warn } from "./findings";
import { slotTotal } from "./priceRows";

type ContractInput = Pick<CheckInput, "pkg" | "subjects" | "lines">;

/** What the package's contracts lack; nothing is asked of them while they stay out of the papers. */
export function contractChecks(input: ContractInput): BidCheck[] {
  // Only an explicit false turns the checks off: a package without export options, or with this
  // one unset, is still checked.
  if (input.pkg.exportOptions?.contract === false) return [];
  return packageContracts(input.pkg).flatMap((contract, index) => {
    // The first contract keeps the bare ids and later ones carry their place, so a second contract
    // without a number yields "c2-contract-no". The check list uses these ids as React keys, so
    // they must differ between contracts.
    const prefix = index > 0 ? `c${index + 1}-` : "";
    return checkContract(contract, input).map((check) => ({ ...check, id: prefix + check.id }));
  });
}

/** What the contract comes to, by prices that may still be typed. */
export function typedContractAmount(
  { quotes }: Pick<BidPackage, "quotes">,
  { useSlotAmount, slotIndex, amountYuan }: BidContract,
  lines: readonly Pick<CheckedLine, "qty" | "prices">[],
): Money {
  // A slot that has no quote is read as slot 0: with three quotes, slotIndex 3 sums the first
  // firm's prices. A hand-typed amount ignores the lines altogether.
  return useSlotAmount ? slotTotal(lines, quotes[slotIndex] ? slotIndex : 0) : roundMoney(amountYuan);
}

function checkContract(contract: BidContract, { pkg, subjects, lines }: ContractInput): BidCheck[] {
  const { contractNo, baseNo, changeText, slotIndex, useSlotAmount, periodFrom, periodTo } = contract;
  const isSupplement = contract.kind === "supplement";
  // Stays undefined for a main contract or a blank base number, which keeps the other-party
  // warning quiet. Both numbers are trimmed, so "A-1 " still finds "A-1".
  const base = packageContracts(pkg).find(
    (other) => isSupplement && other.kind === "main" && !isBlank(baseNo) && other.contractNo.trim() === baseNo?.trim(),
  );
  const isGovPrint = contract.template === "gov-print" && !isSupplement;
  const name = [isSupplement ? "补充协议" : "合同", trimmed(contractNo)].filter(Boolean).join(" ");
  const partyB = contractSubject(pkg, contract, subjects);
  const amount = typedContractAmount(pkg, contract, lines);
  // Equals the amount whenever that is taken from the quote, so the mismatch warning can only
  // concern a hand-typed one: 1000 typed against lines of 1200 is reported.
  const listed = typedContractAmount(pkg, { ...contract, useSlotAmount: true }, lines);
  const hasLines = !isSupplement && contract.template !== "year-frame";
  // A missing party B counts as no lack here, so it raises its own error without a bank warning on
  // top.
  const lacksBank = partyB !== undefined && (isBlank(partyB.bankName) || isBlank(partyB.bankAccount));
  // The bank warning is given party B's subjectId, because the check list shows its button on a
  // single finding only when that id is there.
  return [
    ...error(
      isBlank(pkg.purchaserName),
      "contract-party-a",
      `${name}：采购人（甲方）为空`,
      "合同抬头、落款和「甲方」都要用采购单位全称，请先在基本信息里填写。",
    ),
    ...error(
      !partyB,
      "contract-party-b",
      `${name}：找不到乙方主体`,
      `合同引用的是包内第 ${slotIndex + 1} 家；请先在报价包里勾好三家，或在合同卡里换一家。`,
    ),
    ...warn(
      isBlank(contractNo),
      "contract-no",
      `${name}：合同编号为空`,
      "正式合同一般都有编号（政府采购合同还有采购计划备案书编号），打印前建议补上。",
    ),
    ...warn(
      isSupplement && isBlank(baseNo),
      "contract-base-no",
      `${name}：没填原合同编号`,
      "补充协议正文要引用被变更的主合同编号，否则对不上账。",
    ),
    ...error(
      isSupplement && isBlank(changeText),
      "contract-change",
      `${name}：变更事项为空`,
      "补充协议必须有变更内容（增项 / 减项 / 金额调整 / 工期变更），空协议不能拿去签。",
    ),
    ...warn(
      base !== undefined && base.slotIndex !== slotIndex,
      "contract-other-party",
      `${name}：乙方和原合同不是同一家`,
      "补充协议只能由原合同的双方来签；请在合同卡里改成同一家。",
    ),
    ...warn(
      isFactPrinted(contract, "signPlace") && isBlank(contract.signPlace),
      "contract-place",
      `${name}：签订地点为空`,
      "合同首页会写「合同签订地点」。",
    ),
    ...error(
      isGovPrint && contract.deliveryDays <= 0,
      "contract-days",
      `${name}：交货工作日必须大于 0`,
      "第五条「乙方在 N 个工作日内…」要写具体天数。",
    ),
    ...error(
      amount <= 0,
      "contract-amount",
      `${name}：金额为 0`,
      useSlotAmount
        ? "合同金额取乙方报价合计，但这家还没填单价；要么补单价，要么在合同卡里改成手填金额。"
        : "合同金额是手填的，请填写大于 0 的金额（补充协议写变更后的合同金额）。",
    ),
    ...warn(
      hasLines && amount > 0 && amount !== listed,
      "contract-sum",
      `${name}：金额与明细对不上`,
      `合同里的明细合计是 ${formatFixed(listed)} 元，手填的合同金额是 ${formatFixed(amount)} 元；请核对后再拿去签。`,
    ),
    ...warn(
      isGovPrint && lacksBank,
      "contract-bank",
      `${name}：乙方开户行或账号为空`,
      "政府采购合同第七条要印供应商开户银行名称与银行账号，请到主体库补全。",
    ).map((check) => ({ ...check, subjectId: partyB?.id })),
    ...warn(
      isFactPrinted(contract, "periodFrom") && (isBlank(periodFrom) || isBlank(periodTo)),
      "contract-period",
      `${name}：合同期限为空`,
      "框架合同第九条要写起止日期。",
    ),
  ];
}
