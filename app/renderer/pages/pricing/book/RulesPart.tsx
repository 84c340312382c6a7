import { memo } from "react";
import { addRule, processNames } from "../../../core/pricing/editPriceBook";
import type { PriceBook, PriceRule } from "../../../core/pricing/priceBook";
import { centsToYuanText, ruleModeLabel, ruleUnitLabel } from "../../../core/pricing/priceTexts";
import { Button } from "../../../ui/Button";
import { type Column, DataTable } from "../../../ui/table/DataTable";
import {
  actionsColumn,
  DeleteEntryDialog,
  lossColumn,
  type PartProps,
  replaceEntry,
  switchColumn,
  useChosenEntry,
} from "./bookParts";
import { PriceRuleDialog } from "./PriceRuleDialog";

const price = (title: string, cents: (rule: PriceRule) => number): Column<PriceRule> => ({
  title,
  kind: "number",
  width: 5.5,
  cell: (rule) => centsToYuanText(cents(rule)),
});

const columnsOf = (book: PriceBook): readonly Column<PriceRule>[] => [
  {
    title: "规则",
    cell: ({ name, category }) => (
      <>
        <b>{name}</b>
        <small>{category || "未分类"}</small>
      </>
    ),
    tip: ({ name }) => name,
  },
  { title: "单位", width: 5.5, cell: ({ unit }) => ruleUnitLabel(unit) },
  { title: "模式", width: 7.5, cell: ({ mode }) => ruleModeLabel(mode) },
  price("基础价", ({ basePriceCents }) => basePriceCents),
  price("起步价", ({ minChargeCents }) => minChargeCents),
  price("开机费", ({ setupFeeCents }) => setupFeeCents),
  lossColumn,
  { title: "默认工艺", cell: (rule) => processNames(rule, book), tip: (rule) => processNames(rule, book) },
];

/** What the shop makes, and what it asks for it. */
export const RulesPart = memo(function RulesPart({ book, edit }: PartProps) {
  const chosen = useChosenEntry(book.rules);
  const { edited, deleted, release } = chosen;
  const save = (rule: PriceRule) => edit((old) => ({ ...old, rules: replaceEntry(old.rules, rule) }));
  const add = () => {
    const longer = addRule(book);
    edit(() => longer);
    chosen.onEdit(longer.rules[longer.rules.length - 1] as PriceRule);
  };

  return (
    <>
      <div className="table-wrap">
        <DataTable
          className="rules"
          columns={[
            switchColumn(save),
            ...columnsOf(book),
            actionsColumn({ ...chosen, isLast: book.rules.length === 1 }),
          ]}
          rows={book.rules}
          rowClass={({ active }) => (active ? undefined : "off")}
          empty={{ icon: "money", text: "还没有计价规则" }}
        />
      </div>
      <div className="sheet-foot">
        <Button kind="ghost" small icon="plus" onClick={add}>
          新增规则
        </Button>
      </div>
      {edited && (
        <PriceRuleDialog
          rule={edited}
          processes={book.processes}
          onClose={release}
          onSave={(rule) => {
            save(rule);
            release();
          }}
        />
      )}
      {deleted && (
        <DeleteEntryDialog
          title="删除规则"
          name={deleted.name}
          note="发布后才会生效。"
          onClose={release}
          onDelete={() => edit((old) => ({ ...old, rules: old.rules.filter(({ id }) => id !== deleted.id) }))}
        />
      )}
    </>
  );
});
