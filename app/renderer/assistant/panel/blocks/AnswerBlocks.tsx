import type { AnswerBlock } from "../../../cloud/ai/answerBlocks";
import type { HarnessDraft } from "../../../cloud/ai/harnessAnswers";
import type { ApprovalMode } from "../../../cloud/ai/harnessStatus";
import { Slip } from "../../slips/Slip";
import { ActionsBlock } from "./ActionsBlock";
import { BlockNote, renderBlockTitle } from "./BlockTitle";
import { ChartBlock } from "./ChartBlock";
import { ConfirmBlock, type DraftHandlers } from "./ConfirmBlock";
import { DiffBlock } from "./DiffBlock";
import { FileBlock, FileGroupBlock } from "./FileBlocks";
import { KpiBlock } from "./KpiBlock";
import { TableBlock } from "./TableBlock";
import { TimelineBlock } from "./TimelineBlock";
import "./blocks.css";

interface AnswerBlocksProps extends DraftHandlers {
  blocks: readonly AnswerBlock[];
  /** What the confirming cards among them are about. */
  drafts?: readonly HarnessDraft[];
  approvalMode?: ApprovalMode;
  /** Gets what the answer put there: whoever runs it checks it first. */
  onAction?: (action: unknown) => void;
  onDownload?: (artifactId: string) => void;
}

/** The cards of an answer, in their order. */
export function AnswerBlocks({ blocks: all, ...rest }: AnswerBlocksProps) {
  const blocks = all.filter(hasContent);
  if (blocks.length === 0) return null;
  const keys = blockKeys(blocks);
  return (
    <div className="answer-blocks">
      {blocks.map((block, position) => (
        <Block key={keys[position]} block={block} position={position} {...rest} />
      ))}
    </div>
  );
}

/** The list without which a card of this kind would be an empty frame */
const contentOf = (block: AnswerBlock): readonly unknown[] | string | undefined => {
  switch (block.kind) {
    case "kpi":
      return block.metrics;
    case "table":
      return block.columns;
    case "chart":
      return block.labels.length > 0 ? block.series : [];
    case "diff":
      return block.fields;
    case "actions":
      return block.actions;
    case "timeline":
      return block.items;
    case "fileGroup":
      return block.groups;
    case "markdown":
      return block.text;
    default:
      return undefined;
  }
};

const hasContent = (block: AnswerBlock) => contentOf(block)?.length !== 0;

/**
 * By position, but a confirming card by its draft: when the final cards take the place of the streamed ones, a check made
 * for one draft must not count for another.
 */
export function blockKeys(blocks: readonly AnswerBlock[]): string[] {
  const seen = new Set<string>();
  return blocks.map((block, position) => {
    const draftId = block.kind === "confirm" && block.draftId;
    if (!draftId || seen.has(draftId)) return `${block.kind}-${position}`;
    seen.add(draftId);
    return `draft-${draftId}`;
  });
}

interface BlockProps extends Omit<AnswerBlocksProps, "blocks"> {
  block: AnswerBlock;
  position: number;
}

function Block({ block, position, drafts = [], approvalMode = "off", onAction, onDownload, ...handlers }: BlockProps) {
  switch (block.kind) {
    case "kpi":
      return <KpiBlock {...block} />;
    case "table":
      return <TableBlock {...block} />;
    case "chart":
      return <ChartBlock block={block} position={position} />;
    case "diff":
      return <DiffBlock {...block} />;
    case "timeline":
      return <TimelineBlock {...block} />;
    case "fileGroup":
      return <FileGroupBlock {...block} />;
    case "file":
      return <FileBlock block={block} onDownload={onDownload} />;
    case "actions":
      return <ActionsBlock block={block} onAction={onAction} />;
    case "confirm": {
      const draft = drafts.find(({ id }) => id === block.draftId);
      return <ConfirmBlock block={block} draft={draft} approvalMode={approvalMode} {...handlers} />;
    }
    case "markdown":
      return (
        <Slip>
          {renderBlockTitle(block.title)}
          <p className="plain-text">{block.text}</p>
          <BlockNote note={block.note} />
        </Slip>
      );
  }
}
