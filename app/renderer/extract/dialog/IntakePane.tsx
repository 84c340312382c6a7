import { Button } from "../../ui/Button";
import { WrennaBust, WrennaHead } from "../../ui/illustrations/MascotPanel";
import { useDropTarget } from "../../ui/useDropTarget";
import { MAX_EXTRACT_FILES } from "../limits";
import type { ExtractSession } from "../session/extractSession";
import { type ExtractState, viewOf } from "../session/extractState";
import { ExtractProgressPanel } from "./ExtractProgressPanel";
import { FailureNotice } from "./FailureNotice";
import { FileRow } from "./FileRow";
import { OrderNote } from "./OrderNote";

const INTRO = `把客户发来的报价单 / 订单 PDF、截图或拍照拖进来（单次最多 ${MAX_EXTRACT_FILES} 个）。`;
const PRIVACY = "先在本机读文字，读不准才把压缩图发给 AI（服务端不保存）。";
const NOTE_HINT = "下单说明可写要求，也可直接粘贴微信截图。";

interface IntakePaneProps {
  session: ExtractSession;
  state: ExtractState;
  pickFiles: () => void;
  onManual: () => void;
}

/** What the customer sent: the files at the left, the wish in words at the right. */
export function IntakePane({ session, state, pickFiles, onManual }: IntakePaneProps) {
  const { files, busy, warning, failure } = state;
  const { canStart, done, blocked } = viewOf(state);
  const { isOver, target } = useDropTarget({ disabled: busy, onFiles: session.addFiles });
  const current = files.find(({ id }) => id === state.currentFileId);
  const hasFiles = files.length > 0;

  return (
    <section className="intake" {...target}>
      <div className="middle">
        <div className={isOver ? "intake-files over" : "intake-files"}>
          {hasFiles ? (
            <>
              <header>
                <WrennaHead />
                <p>
                  {INTRO}
                  <small>{`${PRIVACY} ${NOTE_HINT}`}</small>
                </p>
                <Button icon="file" disabled={busy} onClick={pickFiles}>
                  {busy ? "识别中…" : "继续添加文件"}
                </Button>
              </header>
              <ul className="file-rows">
                {files.map((entry) => (
                  <FileRow
                    key={entry.id}
                    entry={entry}
                    busy={busy}
                    isCurrent={entry === current}
                    session={session}
                    pickFiles={pickFiles}
                    onManual={onManual}
                  />
                ))}
              </ul>
            </>
          ) : (
            <div className="intake-blank">
              <WrennaBust />
              <p>
                {INTRO}
                <small>
                  {PRIVACY}
                  <br />
                  {NOTE_HINT}
                </small>
              </p>
              <Button kind="primary" icon="file" onClick={pickFiles}>
                选择文件
              </Button>
            </div>
          )}
        </div>
        <OrderNote session={session} state={state} />
        {busy && (
          <ExtractProgressPanel
            progress={current?.progress}
            filesDone={done}
            filesTotal={files.length}
            blockedCount={blocked}
          />
        )}
        {failure && !busy && <FailureNotice session={session} state={state} onManual={onManual} />}
      </div>
      <footer className="sign-off short">
        {warning && (
          <p className="warn" role="status">
            {warning}
          </p>
        )}
        <div className="press">
          <Button
            kind={hasFiles && !failure ? "primary" : undefined}
            icon="search"
            disabled={!canStart}
            onClick={() => void session.start()}
          >
            开始识别
          </Button>
          {busy && <Button onClick={session.cancel}>取消</Button>}
          {hasFiles && !busy && <Button onClick={session.clearFiles}>清空文件</Button>}
          <Button kind="ghost" onClick={onManual}>
            手工开单
          </Button>
        </div>
      </footer>
    </section>
  );
}
