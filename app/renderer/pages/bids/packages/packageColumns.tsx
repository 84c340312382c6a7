/*
 * Describes the columns of the table of bid packages: code and day, project, firms, price range,
 * status and the buttons of a row. The caller passes in the quotes and the callbacks, and the
 * cells read from these; the prices are not in the package itself but are worked out from its
 * quotes.
 */
import { formatMoney } from "../../../core/basics/numbers";
import { bidPackagePriceSummary, slotLetter } from "../../../core/bids/bidSubjects";
import type { BidPackage } from "../../../core/records/bids";
import type { Quote } from "../../../core/records/quote";
import { DeleteButton } from "../../../parts/list/rowActions";
import { Button } from "../../../ui/Button";
import { Tag } from "../../../ui/Tag";
import type { Column } from "../../../ui/table/DataTable";
import { slotName } from "./slotQuote";

const STATUS_TAGS: Readonly<Record<BidPackage["status"], { tone?: "info" | "ok"; label: string }>> = {
  draft: { label: "草稿" },
  priced: { tone: "info", label: "已出价" },
  exported: { tone: "ok", label: "已导出" },
};

export function StatusTag({ status }: Pick<BidPackage, "status">) {
  // A status that the table above does not know is shown as a draft; without the fallback, taking
  // `tone` from undefined would throw and break the list.
  const { tone, label } = STATUS_TAGS[status] ?? STATUS_TAGS.draft;
  return (
    <Tag quiet tone={tone}>
      {label}
    </Tag>
  );
}

/**
 * The letter comes from the place in `quotes`, so reordering the slots would letter the firms
 * anew.
 */
const firmsOf = ({ quotes }: BidPackage) => quotes.map((slot, index) => `${slotLetter(index)} ${slotName(slot)}`);

interface PackageActions {
  quotes: readonly Quote[];
  /** Why nothing can be written now; empty when it can. */
  writeBlock: string;
  onOpen: (pkg: BidPackage) => void;
  /** Absent for staff who may not delete. */
  onDelete?: (pkg: BidPackage) => void;
}

export const packageColumns = ({ quotes, writeBlock, onOpen, onDelete }: PackageActions): Column<BidPackage>[] => [
  {
    title: "包号",
    width: 10.5,
    cell: ({ code, bidDate }) => (
      <>
        {code}
        <small>{bidDate}</small>
      </>
    ),
  },
  {
    title: "项目 / 采购人",
    tip: ({ projectName, purchaserName }) => `${projectName}\n${purchaserName}`,
    cell: ({ projectName, purchaserName }) => (
      <>
        {projectName || "(未命名项目)"}
        <small>{purchaserName || "未填采购人"}</small>
      </>
    ),
  },
  {
    title: "三家",
    width: 23.5,
    tip: (pkg) => firmsOf(pkg).join("\n"),
    // The letter is part of the key, which keeps two slots with the same firm name apart.
    cell: (pkg) => firmsOf(pkg).map((firm) => <Tag key={firm}>{firm}</Tag>),
  },
  { title: "合计", width: 14.5, kind: "number", cell: (pkg) => <Totals pkg={pkg} quotes={quotes} /> },
  { title: "状态", width: 6, cell: StatusTag },
  {
    title: "操作",
    width: onDelete ? 8.5 : 5.5,
    kind: "actions",
    cell: (pkg) => (
      <>
        <Button onClick={() => onOpen(pkg)}>打开</Button>
        {onDelete && <DeleteButton writeBlock={writeBlock} onClick={() => onDelete(pkg)} />}
      </>
    ),
  },
];

function Totals({ pkg, quotes }: { pkg: BidPackage; quotes: readonly Quote[] }) {
  // With one priced quote, or equal totals, `min` equals `max` and a single amount is shown;
  // totals of 100 and 120 give a range. While `priced` is 0 the range is not shown at all, so its
  // bounds do not matter then.
  const { slots, priced, min, max } = bidPackagePriceSummary(pkg, quotes);
  const range = min === max ? formatMoney(min) : `${formatMoney(min)} ~ ${formatMoney(max)}`;
  return (
    <>
      {priced > 0 ? range : <span className="muted">未出价</span>}
      <small>
        已出价 {priced}/{slots} 家
      </small>
    </>
  );
}
