import { type ReactNode, useMemo, useState } from "react";
import { countLostFields, listRenamed } from "../core/lostFields";
import { RefusedChange } from "../state/refusedChange";
import { useApp } from "../state/useApp";
import { Figure, Figures } from "../ui/Figure";
import { Notice } from "../ui/Notice";
import { SaveDialog } from "./SaveDialog";
import { useSaving } from "./useSaving";
import { WritingProgress } from "./WritingProgress";

/** What a file will write, worked out before anything is written. */
interface ImportPlan {
  toSave: readonly { id: string; name: string }[];
  added: number;
  updated: number;
  /** Records of the file that the shop has just so. */
  unchanged: number;
  /** New records that look like one which the shop has. */
  doubled?: number;
  /** The records that the plan was made from. */
  base: readonly { id: string; name: string }[];
  errors: readonly string[];
  total: number;
  sheetName: string;
}

interface ImportPlanDialogProps<Plan extends ImportPlan> {
  title: string;
  /** What the file holds and the word that counts it, such as 客户 and 位. */
  noun: string;
  unit: string;
  /** How many records there are now. */
  stored: number;
  /** From the records as they are now. */
  makePlan: () => Plan;
  write: (plan: Plan) => Promise<unknown>;
  /** The column without which a line holds nothing. */
  nameColumn: string;
  /** Which sheets of the file are left out. */
  unread?: string;
  /** How lines find their records, and what they overwrite. */
  children: ReactNode;
  onClose: () => void;
}

const MOST_ERRORS = 15;
const MOST_NAMES = 3;

/** Says what a file of records will change, and writes it. */
export function ImportPlanDialog<Plan extends ImportPlan>(props: ImportPlanDialogProps<Plan>) {
  const { title, noun, unit, stored, makePlan, write, nameColumn, unread, children, onClose } = props;
  const { toast } = useApp();
  const saving = useSaving();
  // One plan for every try, or new records would get other ids; made anew only when others have changed a record.
  const [plan, setPlan] = useState(makePlan);
  const [isOutdated, setOutdated] = useState(false);
  if (isOutdated) {
    setOutdated(false);
    setPlan(makePlan());
  }
  const { toSave, added, updated, unchanged, doubled = 0 } = plan;
  const lost = useMemo(() => countLostFields(plan.toSave, plan.base), [plan]);
  const renamed = useMemo(() => listRenamed(plan.toSave, plan.base), [plan]);
  const someRenamed = renamed.slice(0, MOST_NAMES).map(([from, to]) => `「${from}」→「${to}」`);
  const newNames = someRenamed.join("、") + (renamed.length > MOST_NAMES ? " 等" : "");

  const save = async () => {
    const isWritten = await saving.save(() =>
      write(plan).catch((error) => {
        setOutdated(error instanceof RefusedChange);
        throw error;
      }),
    );
    if (!isWritten) return;
    toast(`批量导入完成：新增 ${added} ${unit}，更新 ${updated} ${unit}`);
    onClose();
  };

  return (
    <SaveDialog
      title={title}
      onClose={onClose}
      saveText={`确认写入 ${toSave.length} ${unit}`}
      busyText="正在写入..."
      saving={saving}
      isBlocked={toSave.length === 0}
      onSave={save}
    >
      <div className="stack">
        <Figures label="导入内容">
          <Figure label="读取工作表" value={plan.sheetName || "-"} />
          <Figure label="数据行" value={`${plan.total} 行`} />
          <Figure label={`新增${noun}`} tone="ok" value={`${added} ${unit}`} />
          <Figure label="覆盖更新" tone="warn" value={`${updated} ${unit}`} />
        </Figures>
        {saving.isSaving && <WritingProgress noun={noun} done={stored - plan.base.length} total={added} />}
        <p>{children}</p>
        {lost.length > 0 && (
          <Notice tone="warn">
            {`写入后，现有${noun}会失去：${lost.map(([name, count]) => `${name}（${count} ${unit}）`).join("、")}。想保留的，请点「取消」，在文件里补上，或删掉那一整列。`}
          </Notice>
        )}
        {renamed.length > 0 && (
          <Notice tone="warn">
            {`有 ${renamed.length} ${unit}编号相同、名称不同，会改名：${newNames}。不是同一${unit}${noun}的，请点「取消」，在文件里清空它的「${noun}编号」。`}
          </Notice>
        )}
        {doubled > 0 && (
          <Notice tone="warn">
            {`有 ${doubled} ${unit}没有编号，却与现有${noun}同名，会再新增一遍。要改现有的${noun}，请点「取消」，在文件里填上「${noun}编号」。`}
          </Notice>
        )}
        {unread && <Notice tone="warn">{unread}</Notice>}
        <Errors errors={plan.errors} />
        {toSave.length === 0 && (
          <Notice icon={unchanged > 0 ? "check" : "warn"}>
            {unchanged > 0
              ? `文件里的 ${unchanged} ${unit}${noun}与现有档案完全一致，没有需要写入的内容。`
              : `没有可写入的数据。请确认第一行是表头，且至少有一行填了「${nameColumn}」。自己做的表格可由店长在「系统设置 → 数据迁移」里导入：标题行会自动跳过，列名不同也能对上。`}
          </Notice>
        )}
      </div>
    </SaveDialog>
  );
}

const Errors = ({ errors }: Pick<ImportPlan, "errors">) =>
  errors.length > 0 && (
    <Notice tone="bad" title={`有 ${errors.length} 处问题已跳过（其余照常导入）：`}>
      {errors.slice(0, MOST_ERRORS).map((error) => (
        <p key={error}>{error}</p>
      ))}
      {errors.length > MOST_ERRORS && <p>……还有 {errors.length - MOST_ERRORS} 条</p>}
    </Notice>
  );
