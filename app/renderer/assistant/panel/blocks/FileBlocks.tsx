/*
 * Draws two cards about files: a single file to download, and groups of files with their kind and
 * details. The first passes the artifact's id to onDownload, and its button is off while there is
 * no id. The second only shows its files, and marks those for which hasLowOcr holds.
 */
import type { AnswerBlock } from "../../../cloud/ai/answerBlocks";
import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import { Icon, type IconName } from "../../../ui/icons/Icon";
import { Tag } from "../../../ui/Tag";
import { Slip } from "../../slips/Slip";
import { fileKindLabel } from "../../tasks/files/attachments";
import { BlockNote, renderBlockTitle } from "./BlockTitle";
import { fileItemDetail, hasLowOcr } from "./fileItem";

interface FileBlockProps {
  block: AnswerBlock<"file">;
  onDownload?: (artifactId: string) => void;
}

/**
 * The filename is the heading when the title is empty or absent; with a title it moves to the
 * small line.
 */
export const FileBlock = ({ block: { title, filename, artifactId, note }, onDownload }: FileBlockProps) => (
  <Slip>
    <ul className="steps">
      <li>
        <Icon name="excel" size={14} />
        <b>{title || filename}</b>
        <Button
          small
          kind="quick"
          icon="download"
          disabled={!artifactId}
          onClick={onFirstPress(() => artifactId && onDownload?.(artifactId))}
        >
          下载
        </Button>
        {title && <small>{filename}</small>}
        {note && <small>{note}</small>}
      </li>
    </ul>
  </Slip>
);

const KIND_ICONS: Readonly<Record<string, IconName>> = { pdf: "pdf", image: "image", psd: "image", sheet: "excel" };
/**
 * The kind can be any text. Without hasOwn a word such as "constructor" would find a member that
 * every object inherits; now a kind outside the table, such as "word", gets the plain file icon.
 */
const iconOf = (kind: string) => (Object.hasOwn(KIND_ICONS, kind) && KIND_ICONS[kind]) || "file";

/** The summary of a part often says no more than its kind and counts. */
function describeFile(file: AnswerBlock<"fileGroup">["groups"][number]["files"][number]): string {
  const { kind, summary } = file;
  const detail = fileItemDetail(file);
  // With the label K and the detail D, a summary "K · D" adds nothing and D stands alone; any
  // other summary S gives "D · S", or just S when D is empty.
  const isSaid = !summary || summary === `${fileKindLabel(kind)} · ${detail}`;
  return isSaid ? detail : [detail, summary].filter(Boolean).join(" · ");
}

/**
 * The count goes by name: a.pdf in two groups and b.pdf in one make 2 files, not 3.
 */
export function FileGroupBlock({ title, groups, note }: AnswerBlock<"fileGroup">) {
  // A file that was parted stands in several groups.
  const count = new Set(groups.flatMap(({ files }) => files.map(({ name }) => name))).size;
  return (
    <Slip>
      {renderBlockTitle(title, `${count} 个文件 · ${groups.length} 组`)}
      {groups.map(({ label, files }, group) => (
        <div className="file-group" key={group}>
          {label && <p>{label}</p>}
          <ul className="steps">
            {files.map((file, index) => (
              <li key={index} className={hasLowOcr(file) ? "low" : undefined}>
                <Icon name={iconOf(file.kind)} size={14} />
                <b>{file.name}</b>
                <Tag>{fileKindLabel(file.kind)}</Tag>
                <small>{describeFile(file)}</small>
              </li>
            ))}
          </ul>
        </div>
      ))}
      <BlockNote note={note} />
    </Slip>
  );
}
