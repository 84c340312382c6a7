import { type RefObject, useRef, useState } from "react";
import { tellPlaces } from "../core/gifts";
import type { Money } from "../core/records/common";
import { ConfirmDialog } from "../ui/ConfirmDialog";
import { goToLine } from "../ui/goToLine";

interface Wording {
  title: string;
  texts: readonly string[];
  confirmText: string;
  /** Where the cursor goes for a correction. */
  field?: string;
}

interface Question extends Wording {
  keys: readonly string[];
  line: number;
  answer: (isMeant: boolean) => void;
}

interface Asked {
  /** Of the record on the page. */
  id: string;
  items: readonly { name: string; price: Money }[];
  /** 单, 报价单 or 进货单. */
  record: string;
  /** The column of the prices. */
  price: string;
  sheet: RefObject<HTMLElement | null>;
}

/**
 * Asks about lines whose price may be a mistake before they are saved: once about each, and again when it has other goods or
 * another price. Draw `lineQuestion` on the page.
 */
export function useLineQuestion({ id, items, record, price, sheet }: Asked) {
  const [question, setQuestion] = useState<Question>();
  const agreed = useRef(new Set<string>());

  /** Whether the lines at these places, from 0, can be saved as they are. `word` gets those that are asked about. */
  const areLinesMeant = (lines: readonly number[], word: (open: readonly number[]) => Wording): Promise<boolean> => {
    const keyOf = (line: number) => JSON.stringify([id, line, items[line]?.name, items[line]?.price]);
    const open = lines.filter((line) => !agreed.current.has(keyOf(line)));
    const [line] = open;
    if (line === undefined) return Promise.resolve(true);
    return new Promise((answer) => setQuestion({ ...word(open), keys: open.map(keyOf), line, answer }));
  };

  /** Whether goods without a price are given away. */
  const areGiftsMeant = (lines: readonly number[], isWhole: boolean) =>
    areLinesMeant(lines, (open) => ({
      title: isWhole ? `这张${record}是 0 元` : `有明细没填${price}`,
      texts: [`${tellPlaces(open)}还没有填${price}。忘了填，请取消后补上；确实不收钱，才接着保存。`],
      confirmText: isWhole ? "按 0 元保存" : "不收钱，保存",
      field: `[aria-label="${price}"]`,
    }));

  const close = (isMeant: boolean) => {
    setQuestion(undefined);
    if (isMeant) for (const key of question?.keys ?? []) agreed.current.add(key);
    question?.answer(isMeant);
  };
  const lineQuestion = question && (
    <ConfirmDialog
      title={question.title}
      message={question.texts.map((text) => <p key={text}>{text}</p>)}
      confirmText={question.confirmText}
      onConfirm={() => close(true)}
      onCancel={() => {
        close(false);
        // After the dialog has given the focus back
        requestAnimationFrame(() => goToLine(sheet.current, question.line, question.field));
      }}
    />
  );
  return { areLinesMeant, areGiftsMeant, lineQuestion };
}
