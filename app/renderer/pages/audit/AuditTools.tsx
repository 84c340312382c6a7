import type { ReactNode } from "react";
import { AUDIT_ACTION_LABELS, AUDIT_ENTITY_LABELS } from "../../core/vocabulary";
import { ALL, Choice, optionsOf } from "../../parts/list/Choice";
import { PeriodPicker } from "../../parts/list/PeriodPicker";
import { SearchBox } from "../../parts/list/SearchBox";
import { SegmentedControl } from "../../ui/SegmentedControl";
import { SlideHint } from "../../ui/SlideHint";
import { SOURCES, TRACE_IDS } from "./auditFilters";
import type { AuditChoices, AuditFilters } from "./useAuditLog";

const PERIODS = ["today", "week", "month", "all", "custom"] as const;

const VIEWS = [
  { value: "detail", label: "明细" },
  { value: "task", label: "按任务" },
] as const;
export type AuditView = (typeof VIEWS)[number]["value"];

const labelsOf = (all: string, labels: Readonly<Record<string, string>>) => [
  { value: ALL, label: all },
  ...Object.entries(labels).map(([value, label]) => ({ value, label })),
];

const ID_TYPES = labelsOf("全部编号", TRACE_IDS);
const ENTITIES = labelsOf("全部对象", AUDIT_ENTITY_LABELS);
const ACTIONS = labelsOf("全部动作", AUDIT_ACTION_LABELS);
const SOURCE_OPTIONS = [
  { value: ALL, label: "全部来源" },
  ...Object.entries(SOURCES).map(([value, { label }]) => ({ value, label })),
];

interface AuditToolsProps {
  filters: AuditFilters;
  operators: readonly { id: string; name: string }[];
  view: AuditView;
  onView: (view: AuditView) => void;
  /** What is done with the log as a whole. */
  children: ReactNode;
}

export function AuditTools({ filters, operators, view, onView, children }: AuditToolsProps) {
  const { choices, choose } = filters;
  const { idType, idText } = choices;

  /** A choice whose options are the values of its filter. */
  const choice = (label: string, name: "entity" | "action" | "source", options: typeof ENTITIES) => (
    <Choice
      label={label}
      options={options}
      value={choices[name]}
      onChange={(value) => choose({ [name]: value } as Partial<AuditChoices>)}
    />
  );

  return (
    <div className="list-head">
      <div className="tool-bar">
        <SegmentedControl value={view} options={VIEWS} onChange={onView} />
        <PeriodPicker periods={PERIODS} choice={choices} onChange={choose} />
        <SlideHint />
      </div>
      <div className="tool-bar">
        <SearchBox
          search={choices.search}
          onSearch={(search) => choose({ search })}
          placeholder="搜索操作人 / 对象 / 变更内容 / traceId / draftId / approvalId"
        />
        <Choice
          label="编号类型"
          options={ID_TYPES}
          value={idType}
          onChange={(type) => choose({ idType: type as AuditChoices["idType"], ...(type === ALL && { idText: "" }) })}
        />
        {idType !== ALL && (
          <input
            type="text"
            className="input"
            aria-label="编号筛选"
            placeholder={`输入 ${TRACE_IDS[idType]} 片段`}
            value={idText}
            onChange={(event) => choose({ idText: event.target.value })}
          />
        )}
        <Choice
          label="筛选操作人"
          options={optionsOf("全部操作人", operators, choices.operator)}
          value={choices.operator}
          onChange={(operator) => choose({ operator })}
        />
        {choice("筛选对象", "entity", ENTITIES)}
        {choice("筛选动作", "action", ACTIONS)}
        {choice("来源", "source", SOURCE_OPTIONS)}
      </div>
      <div className="tool-bar-end">{children}</div>
    </div>
  );
}
