import { asFilledText, asListOf, asNumber, asObject, asOneOf, asText, isPlainObject } from "../../core/basics/values";

// The cards that an answer is made of. The service sends them, a language model wrote them: each member is read once
// here, and one of the wrong kind is absent from then on, so that no card has to expect it.

export type CellValue = string | number;

export type Tone = "good" | "warn" | "bad" | "neutral";

export type Metric = { label: string; value?: CellValue; unit?: string; hint?: string; tone?: Tone };

export type TableColumn = { key: string; label: string; align?: "right" };

/** A field of a record, before and after. */
export type FieldChange = { label: string; from: CellValue | null; to: CellValue | null };

/** What a button of an answer asks for is checked only when the user presses it. */
export type OfferedAction = { label: string; action: unknown; primary: boolean; hint?: string };

export type BlockFile = {
  name: string;
  kind: string;
  status: string;
  pages?: number;
  tables?: number;
  /** How sure the text recognition is, in percent. */
  ocr?: number;
  summary?: string;
};

/** What each kind of card shows. */
interface BlockContents {
  kpi: { metrics: Metric[] };
  markdown: { text: string };
  /** A row holds a value, or nothing, for the key of every column. */
  table: { columns: TableColumn[]; rows: Record<string, CellValue | undefined>[] };
  chart: { chart: "line" | "bar"; labels: string[]; series: { name: string; data: number[] }[]; unit?: string };
  diff: { fields: FieldChange[] };
  confirm: {
    draftId?: string;
    summary?: string;
    fields: FieldChange[];
    manual: boolean;
    redline?: string;
    risk?: string;
    requiresConfirm: boolean;
    confirmLabel?: string;
    cancelLabel?: string;
  };
  actions: { actions: OfferedAction[] };
  timeline: { items: { title: string; at: string; detail?: string }[] };
  file: { filename: string; artifactId?: string };
  fileGroup: { groups: { label: string; files: BlockFile[] }[] };
}

export type BlockKind = keyof BlockContents;

/** A card of an answer; of one kind when that is named. */
export type AnswerBlock<Kind extends BlockKind = BlockKind> = {
  [Each in Kind]: BlockContents[Each] & { kind: Each; title?: string; note?: string };
}[Kind];

export const asCell = (value: unknown): CellValue | undefined => (typeof value === "string" ? value : asNumber(value));

/** Reads the entries that are records. */
const recordsOf = <Entry extends object>(value: unknown, read: (record: Record<string, unknown>) => Entry | null) =>
  asListOf(value, (entry) => (isPlainObject(entry) ? read(entry) : null));

const readChanges = (fields: unknown) =>
  recordsOf(
    fields,
    ({ label, from, to }): FieldChange => ({
      label: asText(label),
      from: asCell(from) ?? null,
      to: asCell(to) ?? null,
    }),
  );

const readMetric = ({ label, value, unit, hint, tone }: Record<string, unknown>): Metric => ({
  label: asText(label),
  value: asCell(value),
  unit: asFilledText(unit),
  hint: asFilledText(hint),
  tone: asOneOf(tone, ["good", "warn", "bad", "neutral"]),
});

function readTable({ columns, rows }: Record<string, unknown>): BlockContents["table"] {
  const known = recordsOf(columns, ({ key, label, align }): TableColumn | null =>
    asText(key) ? { key: asText(key), label: asText(label), align: asOneOf(align, ["right"]) } : null,
  );
  const readRow = (row: Record<string, unknown>) =>
    Object.fromEntries(known.map(({ key }) => [key, Object.hasOwn(row, key) ? asCell(row[key]) : undefined]));
  return { columns: known, rows: recordsOf(rows, readRow) };
}

/** Labels and figures belong together by their place, so that none may be left out. */
function readChart({ chart, labels, series, unit }: Record<string, unknown>): BlockContents["chart"] {
  const readSeries = ({ name, data }: Record<string, unknown>) => ({
    name: asText(name),
    data: Array.isArray(data) ? data.map((value) => asNumber(value) ?? 0) : [],
  });
  return {
    chart: chart === "line" ? "line" : "bar",
    labels: Array.isArray(labels) ? labels.map((label) => String(asCell(label) ?? "")) : [],
    series: recordsOf(series, readSeries),
    unit: asFilledText(unit),
  };
}

const readFile = ({ name, kind, status, pages, tables, ocr, summary }: Record<string, unknown>): BlockFile => ({
  name: asText(name),
  kind: asText(kind),
  status: asText(status),
  pages: asNumber(pages),
  tables: asNumber(tables),
  ocr: asNumber(ocr),
  summary: asFilledText(summary),
});

const READERS: { readonly [Kind in BlockKind]: (block: Record<string, unknown>) => BlockContents[Kind] } = {
  kpi: ({ metrics }) => ({ metrics: recordsOf(metrics, readMetric) }),
  markdown: ({ text }) => ({ text: asText(text) }),
  table: readTable,
  chart: readChart,
  diff: ({ fields }) => ({ fields: readChanges(fields) }),
  confirm: (block) => ({
    draftId: asFilledText(block.draftId),
    summary: asFilledText(block.summary),
    fields: readChanges(block.fields),
    manual: block.manual === true,
    redline: asFilledText(block.redline),
    risk: asFilledText(block.risk),
    requiresConfirm: block.requiresConfirm !== false,
    confirmLabel: asFilledText(block.confirmLabel),
    cancelLabel: asFilledText(block.cancelLabel),
  }),
  actions: ({ actions }) => ({
    actions: recordsOf(actions, ({ label, action, primary, hint }): OfferedAction | null =>
      asText(label) ? { label: asText(label), action, primary: primary === true, hint: asFilledText(hint) } : null,
    ),
  }),
  timeline: ({ items }) => ({
    items: recordsOf(items, ({ title, at, detail }) => ({
      title: asText(title),
      at: asText(at),
      detail: asFilledText(detail),
    })),
  }),
  file: ({ filename, artifactId }) => ({ filename: asText(filename), artifactId: asFilledText(artifactId) }),
  fileGroup: ({ groups }) => ({
    groups: recordsOf(groups, ({ label, files }) => ({ label: asText(label), files: recordsOf(files, readFile) })),
  }),
};

/** The card that the value describes; null for a kind that this program does not know. */
export function readBlock(value: unknown): AnswerBlock | null {
  const block = asObject(value);
  const kind = asText(block.kind);
  if (!isBlockKind(kind)) return null;
  const { title, note } = block;
  return { kind, title: asFilledText(title), note: asFilledText(note), ...READERS[kind](block) } as AnswerBlock;
}

const isBlockKind = (kind: string): kind is BlockKind => Object.hasOwn(READERS, kind);

/** The cards of a list that can be shown, in their order. */
export const filterSupportedBlocks = (blocks: unknown): AnswerBlock[] => asListOf(blocks, readBlock);
