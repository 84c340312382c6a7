import { useState } from "react";
import { Button } from "../../Button";
import { Card } from "../../Card";
import { ConfirmDialog } from "../../ConfirmDialog";
import { FileDrop } from "../../FileDrop";
import { ProgressBar } from "../../ProgressBar";

export const title = "文件与进度";

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

export function Section() {
  const [files, setFiles] = useState<readonly File[]>([]);
  const [done, setDone] = useState(120);
  const [isAsking, setAsking] = useState(false);
  const [imports, setImports] = useState(0);
  return (
    <>
      <Card title="经营项目明细">
        <FileDrop
          title="拖文件下单"
          hint="把客户文件拖到这里，或点右侧「选择文件」：先识别图纸 / 标书 / 画册等项目档案与制作要求"
          accept=".pdf,.jpg,.png"
          multiple
          onFiles={setFiles}
        />
      </Card>
      <Card title="导入旧账">
        <FileDrop
          large
          title="把旧账文件拖到这里"
          hint="支持 Excel（.xlsx / .xls）与 CSV；先预览，确认后才写入"
          accept=".xlsx,.xls,.csv"
          onFiles={setFiles}
        />
        <p className="note" data-testid="files">
          {files.map(({ name }) => name).join("、") || "还没有选择文件"}
        </p>
      </Card>
      <Card title="进度">
        <div className="stack">
          <ProgressBar label="正在写入" done={done} total={300} />
          <ProgressBar label="正在准备" />
          <div className="row">
            <Button onClick={() => setDone(Math.min(done + 60, 300))}>继续</Button>
            <Button onClick={() => setAsking(true)}>开始导入</Button>
            <span data-testid="imports">{imports}</span>
          </div>
        </div>
        {isAsking && (
          <ConfirmDialog
            title="导入旧账"
            message="将写入 300 条记录，写入时请保持软件打开。"
            confirmText="开始导入"
            busyText="正在导入…"
            onCancel={() => setAsking(false)}
            onConfirm={async () => {
              setImports(imports + 1);
              await wait(400);
              setAsking(false);
            }}
          />
        )}
      </Card>
    </>
  );
}
