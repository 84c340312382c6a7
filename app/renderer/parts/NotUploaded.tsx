import { useApp } from "../state/useApp";
import { Button } from "../ui/Button";
import { Notice } from "../ui/Notice";
import { Tag } from "../ui/Tag";
import { useSaving } from "./useSaving";

/** Marks a record in a list that only this computer has. */
export function NotUploadedTag({ id }: { id: string }) {
  const { notUploaded } = useApp();
  if (!notUploaded.has(id)) return null;
  const refusal = notUploaded.get(id);
  return (
    <span title={refusal === undefined ? "离线时新建，联网后自动上传" : `云端没有接受：${refusal}`}>
      <Tag tone={refusal === undefined ? "warn" : "bad"}>未上传</Tag>
    </span>
  );
}

/** Tells why the service has refused a new record, and lets the user try again. */
export function UploadRefusal({ id }: { id: string }) {
  const { notUploaded, offline, retryUpload, toast, writeBlockReason } = useApp();
  const { isSaving, save } = useSaving();
  const refusal = notUploaded.get(id);
  if (refusal === undefined) return null;

  const block = offline ? "联网登录后才能上传" : writeBlockReason;
  const retry = () =>
    save(async () => {
      if (await retryUpload(id)) toast("已上传到云端");
      else throw new Error("云端还是没有接受，请核对内容后修改或删除");
    });

  return (
    <Notice
      tone="warn"
      title="未上传：只存在这台电脑上"
      actions={
        <Button small disabled={isSaving || block !== ""} title={block || undefined} onClick={retry}>
          {isSaving ? "上传中…" : "重新上传"}
        </Button>
      }
    >
      {`云端没有接受：${refusal || "没有说明原因"}。可以修改后再保存，也可以删除。`}
    </Notice>
  );
}
