import { useState } from "react";
import { IS_LOCAL_EDITION } from "../../../core/edition";
import { useApp } from "../../../state/useApp";
import { FileDrop } from "../../../ui/FileDrop";
import { OrderExtract } from "./OrderExtract";

const READABLE = ".pdf,.jpg,.jpeg,.png,.webp,.bmp,.gif,.tif,.tiff";

const HINT =
  "把客户文件拖到这里，或点右侧「选择文件」：先识别图纸 / 标书 / 画册等项目档案与制作要求， 不确定的地方会先问你，确认后才带入明细";

/** Takes the customer's files and has an order read out of them. Only the service can do that. */
export function FileZone() {
  const { canWrite } = useApp();
  const [files, setFiles] = useState<readonly File[]>([]);
  if (IS_LOCAL_EDITION) return null;
  const forget = () => setFiles([]);
  return (
    <>
      {canWrite && <FileDrop title="拖文件下单" hint={HINT} accept={READABLE} multiple onFiles={setFiles} />}
      <OrderExtract open={files.length > 0} initialFiles={files} onClose={forget} onDone={forget} />
    </>
  );
}
