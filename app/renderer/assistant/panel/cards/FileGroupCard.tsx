/*
 * Shows the files of an answer grouped by job, with buttons to read a file again, to merge all
 * into one group or to split one by pages or tables. The grouping itself is worked out from
 * entries at each render; the card holds only which split picker is open. Changes go out through
 * the callbacks and come back as new entries.
 */
import { useState } from "react";
import { LOW_OCR_CONFIDENCE } from "../../../parts/handoff/pageContext";
import { Button } from "../../../ui/Button";
import type { SessionFile } from "../../answers/fileRecords";
import { Slip } from "../../slips/Slip";
import { describeSent, fileGroupBlock, groupSessionFiles, splittableParts } from "../../tasks/files/sessionFileList";
import { AnswerBlocks } from "../blocks/AnswerBlocks";
import { REPARSE_HINT } from "./FileReportCard";
import type { SplitMode } from "./fileParts";
import { SplitPicker } from "./SplitPicker";
import "./cards.css";

interface FileGroupCardProps {
  entries: readonly SessionFile[];
  /** The assistant is at work: nothing can be pressed. */
  busy: boolean;
  onReparse: (item: SessionFile) => void;
  onMerge: (items: readonly SessionFile[]) => void;
  onSplit: (item: SessionFile, mode: SplitMode, values: readonly number[]) => void;
}

/**
 * The mode is both the key looked up in splittableParts and the one given to the picker, so as
 * const has to keep it literal. A file gets a button only for the modes in which it can be split.
 */
const SPLITS = [
  { mode: "pages", label: "选页拆分", hint: "勾选要单独成组的页；助手不自动猜哪几页是一单" },
  { mode: "tables", label: "选表拆分", hint: "勾选要单独成组的表；每组只保留该表的行" },
] as const;

export function fileGroupTitle(entries: readonly SessionFile[]): string {
  // Counts names, not entries: one file split into two groups has two entries but reads "1 个文件 · 2
  // 个任务组". Three files merged into one group read just "3 个文件".
  const names = new Set(entries.map(({ name }) => name)).size;
  const groups = groupSessionFiles(entries).length;
  return `${names} 个文件${groups > names ? ` · ${groups} 个任务组` : ""}`;
}

/** The files of an answer by job, and how they are parted otherwise. */
export function FileGroupCard({ entries, busy, onReparse, onMerge, onSplit }: FileGroupCardProps) {
  // Holds the id rather than the entry, so the picker works on the current one. It has to stand
  // before the early return, as hooks must run in the same order at each render.
  const [opened, setOpened] = useState<{ id: string; mode: SplitMode }>();
  if (entries.length === 0) return null;
  // Undefined when nothing is open, and also when the opened entry is gone after a change; the
  // picker then disappears without a reset.
  const picked = entries.find((item) => item.id === opened?.id);
  // The note is taken out of the block, because the slip below closes with its own.
  const { note: _, ...block } = fileGroupBlock(entries, fileGroupTitle(entries));
  // What the conversation has forgotten can be neither read again nor parted.
  const kept = entries.filter(({ file }) => file);
  // The picker's key joins id and mode, so switching file or mode starts it afresh instead of
  // carrying over the former choice.
  return (
    <div className="file-group-card">
      <AnswerBlocks blocks={[block]} />
      <Slip>
        {kept.length > 0 && (
          <div className="slip-part row">
            {kept.map((item) => (
              <Button
                key={item.id}
                small
                kind="ghost"
                icon="refresh"
                title={REPARSE_HINT}
                disabled={busy}
                onClick={() => onReparse(item)}
              >
                重新解析 {item.name}
              </Button>
            ))}
            {kept.length > 1 && (
              <Button
                small
                kind="ghost"
                title="只调整分组展示，不改变任何解析结果"
                disabled={busy}
                onClick={() => onMerge(kept)}
              >
                合并为一组
              </Button>
            )}
            {kept.flatMap((item) =>
              SPLITS.filter(({ mode }) => splittableParts(item)[mode]).map(({ mode, label, hint }) => (
                <Button
                  key={item.id + mode}
                  small
                  kind="ghost"
                  title={hint}
                  aria-expanded={opened?.id === item.id && opened.mode === mode}
                  disabled={busy}
                  onClick={() => setOpened({ id: item.id, mode })}
                >
                  {label} {item.name}
                </Button>
              )),
            )}
          </div>
        )}
        {opened && picked && (
          <SplitPicker
            key={opened.id + opened.mode}
            item={picked}
            mode={opened.mode}
            busy={busy}
            onCancel={() => setOpened(undefined)}
            onSplit={(values) => {
              // Closes at once, without waiting for a result.
              onSplit(picked, opened.mode, values);
              setOpened(undefined);
            }}
          />
        )}
        <p className="slip-note">
          {describeSent(entries)}OCR 低于 {LOW_OCR_CONFIDENCE}% 的行会标红，开单前请核对原文。
        </p>
      </Slip>
    </div>
  );
}
