/*
 * A gallery page that replays recorded tasks through the real turn reducer and view, without a
 * service. A script holds one list of events per turn; `play` feeds one list through the reducer
 * and puts each new state into `turns`, which is drawn at two widths. Resuming a turn or answering
 * its form plays the next list as a further turn. One abort controller at a time stands for the
 * running playback, and its reason tells how that ended.
 */
import { useEffect, useRef, useState } from "react";
import { AppContext } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { failTurn, finishTurn, type HarnessTurn, reduceHarnessEvent, startStream, startTurn } from "../../tasks/turn";
import { SAMPLE_SHOP } from "../blocks/sampleShop";
import { HarnessTurnView } from "./HarnessTurnView";
import { MessageBoundary } from "./MessageBoundary";
import { PLAYED_TASKS, type PlayedTask, readPlayedTask } from "./turn.samples";

export const title = "助手的多步任务";

const TASKS = Object.keys(PLAYED_TASKS) as PlayedTask[];

const wait = (seconds: number, signal: AbortSignal) =>
  new Promise<void>((resolve, reject) => {
    const timer = setTimeout(resolve, seconds * 1000);
    // Clearing the timer is not enough: without the rejection, the playback would wait forever and
    // its turn would stay live.
    signal.addEventListener("abort", () => {
      clearTimeout(timer);
      reject(signal.reason);
    });
  });

/**
 * Throws while drawing, to show what the message boundary puts in its place.
 */
function Broken(): never {
  throw new Error("画不出来");
}

/** Tasks told event by event, at their own pace or faster, that can be stopped, broken off and gone on with. */
export function Section() {
  const [turns, setTurns] = useState<HarnessTurn[]>([]);
  // Divides the recorded pauses: at 20, a pause of 2 seconds takes 100 ms. A playback keeps the
  // speed it began with, so a change counts from the next one.
  const [speed, setSpeed] = useState(20);
  const [refuses, setRefuses] = useState(false);
  const [told, setTold] = useState("");
  const script = useRef<ReturnType<typeof readPlayedTask>>([]);
  const stop = useRef(new AbortController());
  // The controller is looked up at unmount, not at mount, so this reaches the latest playback.
  useEffect(() => () => stop.current.abort("停止"), []);

  const busy = turns.some(({ live }) => live);
  // Takes the name of an action first and gives back a handler, which writes its argument out
  // beside the buttons.
  const tell = (what: string) => (value: unknown) => setTold(`${what}：${JSON.stringify(value)}`);

  const play = async (position: number) => {
    // The old controller has to be aborted before it is replaced, or nothing could stop its
    // playback any more.
    stop.current.abort("停止");
    stop.current = new AbortController();
    const { signal } = stop.current;
    let state = startStream(startTurn("把本月未结的单据按客户汇总，再导出名单"));
    // Replaces the turn at `position` and drops those after it, so playing 0 again with three
    // turns on show leaves just one.
    const show = (turn: HarnessTurn) => setTurns((old) => [...old.slice(0, position), turn]);
    show(state.turn);
    try {
      for (const { seconds, event } of script.current[position] ?? []) {
        await wait(seconds / speed, signal);
        state = reduceHarnessEvent(state, event).state;
        show(event.type === "done" ? finishTurn(state.turn, event.result) : state.turn);
      }
      return "ok";
    } catch (reason) {
      show(failTurn(state.turn, String(reason)));
      return "stop";
    }
  };

  const begin = (task: PlayedTask) => {
    script.current = readPlayedTask(task);
    setTurns([]);
    play(0);
  };
  // With two turns shown, this plays position 2, the third list of the script.
  const goOn = () => play(turns.length);

  return (
    <AppContext.Provider value={SAMPLE_SHOP}>
      <div className="row">
        {TASKS.map((task) => (
          <Button key={task} small onClick={() => begin(task)}>
            {task}
          </Button>
        ))}
        <Button small kind="danger" disabled={!busy} onClick={() => stop.current.abort("已停止这次任务。")}>
          停止
        </Button>
        <Button small disabled={!busy} onClick={() => stop.current.abort("网络中断")}>
          断网
        </Button>
        <label className="check">
          <input type="checkbox" checked={speed === 1} onChange={() => setSpeed(speed === 1 ? 20 : 1)} />
          原速
        </label>
        <label className="check">
          <input type="checkbox" checked={refuses} onChange={() => setRefuses(!refuses)} />
          不收表单
        </label>
        <output className="muted">{told}</output>
      </div>
      <div className="row" style={{ alignItems: "flex-start", gap: "2rem" }}>
        {[370, 490].map((width) => (
          <div key={width} className="stack" style={{ width }}>
            {turns.map((turn, index) => (
              <MessageBoundary key={index}>
                {turn.result?.answer && <p>{turn.result.answer}</p>}
                {turn.error && <p>{turn.error}</p>}
                <HarnessTurnView
                  turn={turn}
                  busy={busy}
                  approvalMode="on"
                  onDraft={({ id }) => tell("带入")(id)}
                  onManual={({ id }) => tell("转人工")(id)}
                  onCancel={({ id }) => tell("取消")(id)}
                  onRefreshApproval={({ id }) => tell("刷新")(id)}
                  onDownload={({ id }) => tell("下载")(id)}
                  onAction={tell("动作")}
                  onCitation={({ id }) => tell("来源")(id)}
                  onResume={goOn}
                  onRegenerate={() => play(0)}
                  onEditResend={tell("编辑")}
                  onClarify={(_, answer) => {
                    tell("表单")(answer);
                    // "refill" brings the form back as it was. Otherwise the form gets the
                    // playback's promise and says that the task is going on until the next turn
                    // ends; "ok" and "stop" both count as taken.
                    return refuses ? "refill" : goOn();
                  }}
                />
              </MessageBoundary>
            ))}
          </div>
        ))}
      </div>
      <MessageBoundary>
        <Broken />
      </MessageBoundary>
    </AppContext.Provider>
  );
}
