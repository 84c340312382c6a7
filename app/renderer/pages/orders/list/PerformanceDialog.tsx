import { useState } from "react";
import { formatFixed, formatMoney } from "../../../core/basics/numbers";
import type { Order, OrderItem } from "../../../core/records/order";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { SaveDialog } from "../../../parts/SaveDialog";
import { useOpenedRecord } from "../../../parts/useOpenedRecord";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { NumberInput } from "../../../ui/NumberInput";
import { SegmentedControl } from "../../../ui/SegmentedControl";
import { assignPerformance, isUndecided, type PerformanceChoice } from "./performance";

const FIRST_CHOICE: PerformanceChoice = { perfType: "fixed", perfValue: 0 };

/** Decides about the performance pay of the lines that were typed by hand. */
export function PerformanceDialog({ opened, onClose }: { opened: Order; onClose: () => void }) {
  const { saveOrder, toast } = useApp();
  const [order, reread] = useOpenedRecord("orders", opened);
  const saving = useSaving();
  const { save } = saving;
  const [chosen, setChosen] = useState<Record<number, PerformanceChoice>>({});

  const undecided = order.items.flatMap((item, index) => (isUndecided(item) ? [index] : []));
  const choices = new Map(undecided.map((index) => [index, chosen[index] ?? FIRST_CHOICE]));
  const assigned = assignPerformance(order, choices);

  const confirm = async () => {
    if (!(await save(() => saveOrder(assigned, "补录员工绩效（手动编写行）", order)))) return reread();
    toast(`已保存绩效安排，本单绩效合计 ${formatMoney(assigned.perfAmount)} 元`);
    onClose();
  };

  return (
    <SaveDialog
      title={`补录绩效 · ${order.code}`}
      size="wide"
      onClose={onClose}
      saveText="保存绩效安排"
      saving={saving}
      onSave={confirm}
    >
      <div className="stack">
        <p className="muted">
          这张单里有「手动编写行」还没分配绩效。给每行选一种方式；确认过的行不会再提示，
          绩效合计会自动计入统计。产品档案里本就配置为不计绩效的货品不在这里出现。
        </p>
        <ol className="order-performance">
          {assigned.items.map((item, index) => {
            const choice = choices.get(index);
            return (
              <li key={index}>
                {choice ? (
                  <UndecidedLine
                    number={index + 1}
                    item={item}
                    choice={choice}
                    onChange={(next) => setChosen((old) => ({ ...old, [index]: next }))}
                  />
                ) : (
                  <>
                    <span>{`${index + 1}. ${item.name}`}</span>
                    <span className="muted">{describeRule(item)}</span>
                  </>
                )}
              </li>
            );
          })}
        </ol>
        <p className="order-performance-total">
          保存后本单绩效合计 <strong className="num">{formatMoney(assigned.perfAmount)}</strong>
        </p>
      </div>
    </SaveDialog>
  );
}

function describeRule({ perfType, perfValue, unit, performance }: OrderItem): string {
  const rules = {
    none: "不计绩效",
    rate: `按金额 ${perfValue}%`,
    fixed: `按件 ${formatMoney(perfValue)} 元/${unit}`,
  };
  return performance > MONEY_EPSILON ? `${rules[perfType]} · ${formatMoney(performance)} 元` : rules[perfType];
}

interface UndecidedLineProps {
  number: number;
  /** With the performance that the choice gives. */
  item: OrderItem;
  choice: PerformanceChoice;
  onChange: (choice: PerformanceChoice) => void;
}

function UndecidedLine({ number, item, choice, onChange }: UndecidedLineProps) {
  const { name, unit, qty, amount, performance } = item;
  return (
    <>
      <span>
        {`${number}. ${name || "（未命名）"}`}
        <small className="muted">{`（${unit} · 数量 ${formatFixed(qty)} · 金额 ${formatMoney(amount)}）`}</small>
      </span>
      <SegmentedControl
        value={choice.perfType}
        options={[
          { value: "none", label: "不计绩效" },
          { value: "fixed", label: `按件（元/${unit}）` },
          { value: "rate", label: "按金额比例" },
        ]}
        onChange={(perfType) => onChange({ ...choice, perfType })}
      />
      {choice.perfType !== "none" && (
        <NumberInput
          label={`第 ${number} 行绩效`}
          allowNegative={false}
          value={choice.perfValue}
          onChange={(perfValue) => onChange({ ...choice, perfValue })}
        />
      )}
      <span className="order-performance-line">
        绩效 <span className="num">{formatMoney(performance)}</span> 元
      </span>
    </>
  );
}
