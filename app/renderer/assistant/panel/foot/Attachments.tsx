/*
 * Draws one chip for each file waiting in the conversation store, with a thumbnail for an image
 * and an icon for other kinds. The list is read through usePart and a removal writes a new array
 * back with conversation.set, so this component keeps no copy of its own. Opening a thumbnail
 * hands the file to the view's preview.
 */
import { IS_LOCAL_EDITION } from "../../../core/edition";
import { Button } from "../../../ui/Button";
import { Icon } from "../../../ui/icons/Icon";
import { attachmentKind, formatFileSize } from "../../tasks/files/attachments";
import { useAssistant } from "../assistant";
import { FileThumb } from "../cards/thumbs";
import { usePart } from "../store";

const PROMISE = IS_LOCAL_EDITION
  ? "Excel / CSV 只在本机读表与预演；PDF / 票据 / 图片只在本机解析"
  : "Excel / CSV 只在本机读表与预演；PDF / 票据只在本机解析；问「识别」时压缩图会发给视觉模型";

/** The files that go with what is typed. */
export function Attachments() {
  const { conversation, view } = useAssistant();
  const files = usePart(conversation, (state) => state.attachments);
  if (files.length === 0) return null;
  // Filters the list as it stands at the press, not the one of this render, so a file added in
  // between is kept. Files are compared by identity: another file of the same name stays.
  const remove = (file: File) =>
    conversation.set({ attachments: conversation.state.attachments.filter((each) => each !== file) });
  return (
    <div className="waiting">
      {files.map((file) => {
        const { name, size, lastModified } = file;
        const kind = attachmentKind(file);
        return (
          <span key={`${name}/${size}/${lastModified}`} className="file" title={PROMISE}>
            {kind === "image" ? (
              <FileThumb file={file} size={44} onOpen={() => view.set({ preview: { title: name, file } })} />
            ) : (
              <Icon name={kind === "pdf" ? "pdf" : "file"} />
            )}
            <span>
              {name}
              <br />
              <small>{formatFileSize(size)}</small>
            </span>
            <Button
              kind="ghost"
              small
              icon="close"
              title="移除附件"
              aria-label={`移除附件 ${name}`}
              onClick={() => remove(file)}
            />
          </span>
        );
      })}
    </div>
  );
}
