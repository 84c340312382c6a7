import { type KeyboardEvent, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import { useAnchoredPanel } from "../../../ui/useAnchoredPanel";
import {
  addName,
  BUILTIN_NAMES,
  cleanName,
  defaultOrder,
  findSynonymUnit,
  moveItem,
  type NameColumn,
  type NameKind,
  removeName,
  renameFault,
  replaceName,
  sortNames,
} from "../nameLists";
import { LINE_MENU_SHAPE, LineMenu } from "./LineMenu";
import { NameLine } from "./NameLine";
import { useSortDrag } from "./useSortDrag";

const WORDS: Record<NameKind, { title: string; list: string; empty: string; example: string }> = {
  category: {
    title: "分组",
    list: "分组列表，可拖动排序",
    empty: "还没有任何分组：在下面输入框里加一个。",
    example: "新增分组，如：写真喷绘",
  },
  unit: {
    title: "计量单位",
    list: "计量单位列表，可拖动排序",
    empty: "还没有任何单位：在下面输入框里加一个。",
    example: "新增单位，如：平方米",
  },
};

interface NameListProps {
  kind: NameKind;
  column: NameColumn;
  /** How many products carry each name. */
  counts: ReadonlyMap<string, number>;
  onChange: (next: (column: NameColumn) => NameColumn) => void;
  /** What stands in the box for new names. */
  typed: string;
  onType: (typed: string) => void;
  /** Gives the products the new name; answers whether they have it. */
  onRename: (kind: NameKind, from: string, to: string) => Promise<boolean>;
}

/** One column of the manager. */
export function NameList({ kind, column, counts, onChange, typed, onType, onRename }: NameListProps) {
  const { toast } = useApp();
  const { names } = column;
  const words = WORDS[kind];
  const [renamed, setRenamed] = useState<string>();
  const isRenaming = useRef(false);
  const menu = useAnchoredPanel<string>(LINE_MENU_SHAPE);
  const list = useRef<HTMLUListElement>(null);

  const order = (next: (names: readonly string[]) => readonly string[]) =>
    onChange((current) => ({ ...current, names: next(current.names) }));
  const moveTo = (name: string, place: number) => order((now) => moveItem(now, now.indexOf(name), place));
  const drag = useSortDrag({ list, names, onMove: moveTo, onRestore: (before) => order(() => before) });

  const moveByKey = (name: string, event: KeyboardEvent<HTMLElement>) => {
    const place = names.indexOf(name);
    const steps: Record<string, number> = {
      ArrowUp: event.altKey ? 0 : place - 1,
      ArrowDown: event.altKey ? names.length : place + 1,
    };
    const next = steps[event.key];
    if (next === undefined) return;
    event.preventDefault();
    const handle = event.currentTarget;
    flushSync(() => moveTo(name, next));
    // Its line may have been taken out and put in again.
    handle.focus();
  };

  const add = () => {
    const name = cleanName(typed);
    if (!name) return;
    if (names.includes(name)) return toast(`「${name}」已经在列表里了`, "info");
    onChange((current) => addName(current, name));
    onType("");
  };

  const remove = (name: string) => {
    const count = counts.get(name) ?? 0;
    if (count > 0) return toast(`「${name}」还有 ${count} 个货品在用，先给这些货品改掉再删`, "error");
    onChange((current) => removeName(current, name, kind));
  };

  const replace = async (from: string, to: string, done: string) => {
    // The question takes the focus from the field, which commits once more.
    if (isRenaming.current) return;
    isRenaming.current = true;
    const isDone = await onRename(kind, from, to);
    isRenaming.current = false;
    if (!isDone) return;
    onChange((current) => replaceName(current, from, to));
    setRenamed(undefined);
    toast(done);
  };
  const rename = (from: string, wanted: string) => {
    const to = cleanName(wanted);
    if (to === from) return setRenamed(undefined);
    const fault = renameFault(column, from, to);
    if (fault) return toast(fault, "error");
    replace(from, to, `已改名为「${to}」`);
  };

  const synonym = kind === "unit" ? findSynonymUnit(names) : undefined;
  const opened = menu.anchor?.key;

  return (
    <section>
      <header>
        <h4>{words.title}</h4>
        <small className="muted">{names.length}</small>
        <span className="spacer" />
        <Button small kind="ghost" onClick={() => order(sortNames)}>
          按名称
        </Button>
        <Button small kind="ghost" onClick={() => order((now) => defaultOrder(now, kind))}>
          默认顺序
        </Button>
      </header>
      <ul ref={list} aria-label={words.list}>
        {names.length === 0 && <li className="muted">{words.empty}</li>}
        {names.map((name) => (
          <NameLine
            key={name}
            name={name}
            isBuiltin={BUILTIN_NAMES[kind].includes(name)}
            count={counts.get(name) ?? 0}
            isDragged={drag.dragged === name}
            isRenamed={renamed === name}
            isMenuOpen={menu.isOpen(name)}
            onGrab={(event) => {
              menu.close();
              drag.begin(name, event);
            }}
            onMoveKey={(event) => moveByKey(name, event)}
            onMenu={(button) => menu.toggle(name, button)}
            onRename={(wanted) => rename(name, wanted)}
            onLeaveName={() => setRenamed(undefined)}
          />
        ))}
      </ul>
      {drag.ghost}
      {synonym && (
        <p className="synonym">
          <span>
            发现同义单位：{synonym.from} → {synonym.to}
          </span>
          <Button
            small
            onClick={onFirstPress(() =>
              replace(synonym.from, synonym.to, `已把「${synonym.from}」合并进「${synonym.to}」`),
            )}
          >
            合并
          </Button>
        </p>
      )}
      <footer>
        <input
          type="text"
          className="input"
          aria-label={`新增${words.title}`}
          placeholder={words.example}
          value={typed}
          onChange={(event) => onType(event.target.value)}
          onKeyDown={(event) => {
            if (event.key !== "Enter" || event.nativeEvent.isComposing || !cleanName(typed)) return;
            event.preventDefault();
            add();
          }}
        />
        <Button onClick={add}>添加</Button>
      </footer>
      {opened !== undefined && (
        <LineMenu
          key={opened}
          panel={menu}
          name={opened}
          place={names.indexOf(opened)}
          last={names.length - 1}
          count={counts.get(opened) ?? 0}
          isBuiltin={BUILTIN_NAMES[kind].includes(opened)}
          onMove={(place) => moveTo(opened, place)}
          onRename={() => setRenamed(opened)}
          onRemove={() => remove(opened)}
        />
      )}
    </section>
  );
}
