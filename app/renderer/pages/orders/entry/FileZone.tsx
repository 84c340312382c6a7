import { type DragEvent, Suspense, useRef, useState } from "react";
import { IS_LOCAL_EDITION } from "../../../core/edition";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Icon } from "../../../ui/icons/Icon";
import { OrderExtractDialog } from "./extraction";

const READABLE = ".pdf,.jpg,.jpeg,.png,.webp,.bmp,.gif,.tif,.tiff";

/** Takes the customer's files and has an order read out of them. Only the service can do that. */
export function FileZone() {
  const { canWrite } = useApp();
  const [files, setFiles] = useState<readonly File[]>([]);
  const [isOver, setOver] = useState(false);
  const input = useRef<HTMLInputElement>(null);
  if (IS_LOCAL_EDITION || !OrderExtractDialog || !canWrite) return null;

  const forget = () => setFiles([]);
  const take = (list: FileList | null) => setFiles([...(list ?? [])]);
  const hold = (event: DragEvent) => {
    if (!event.dataTransfer.types.includes("Files")) return;
    event.preventDefault();
    setOver(event.type === "dragover");
    if (event.type === "drop") take(event.dataTransfer.files);
  };

  return (
    <div className={isOver ? "file-zone over" : "file-zone"} onDragOver={hold} onDragLeave={hold} onDrop={hold}>
      <Icon name="file" />
      <p>
        <strong>拖文件下单</strong>
        <small>
          把客户文件拖到这里，或点右侧「选择文件」：先识别图纸 / 标书 / 画册等项目档案与制作要求，
          不确定的地方会先问你，确认后才带入明细
        </small>
      </p>
      <Button small onClick={() => input.current?.click()}>
        选择文件
      </Button>
      <input
        ref={input}
        type="file"
        hidden
        multiple
        accept={READABLE}
        onChange={(event) => {
          take(event.target.files);
          event.target.value = ""; // or the same file could not be chosen again
        }}
      />
      {files.length > 0 && (
        <Suspense fallback={null}>
          <OrderExtractDialog open initialFiles={files} onClose={forget} onDone={forget} />
        </Suspense>
      )}
    </div>
  );
}
