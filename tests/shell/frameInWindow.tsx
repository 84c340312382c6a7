// The whole window with a few small pages in place of the real ones, so that the frame is tried by itself.
import "../../app/renderer/ui/styles.css";
import { useEffect, useState } from "react";
import { onAssistantOpen, openAssistant } from "../../app/renderer/parts/handoff/assistantOpen";
import type { PageProps } from "../../app/renderer/parts/navigation";
import { AssistantLauncher } from "../../app/renderer/shell/frame/AssistantLauncher";
import { PAGES } from "../../app/renderer/shell/pages";
import "../../app/renderer/shell/main";

function OrderForm({ route, onDirtyChange }: PageProps) {
  const [text, setText] = useState("");
  useEffect(() => {
    onDirtyChange(text !== "");
    return () => onDirtyChange(false);
  }, [text, onDirtyChange]);
  return (
    <>
      <p>正在编辑 {route.id ?? "新单"}</p>
      <input aria-label="任务名称" value={text} onChange={(event) => setText(event.target.value)} />
    </>
  );
}

function BrokenPage(): never {
  throw new Error("客户没有名称");
}

/** Comes long after it was asked for. */
const loadSlowly = () =>
  new Promise<typeof SlowPanel>((resolve) => {
    setTimeout(() => resolve(SlowPanel), 600);
  });

function SlowPanel() {
  const [isOpen, setOpen] = useState(false);
  useEffect(() => onAssistantOpen(() => setOpen(true)), []);
  return isOpen && <p>有什么可以帮你？</p>;
}

Object.assign(PAGES, {
  new: OrderForm,
  orders: ({ go }: PageProps) => (
    <>
      <input aria-label="搜索单据" />
      <button type="button" onClick={() => go("new", { id: "ord_1" })}>
        修改旧单
      </button>
    </>
  ),
  customers: BrokenPage,
  reports: ({ go }: PageProps) => (
    <>
      <AssistantLauncher load={loadSlowly} go={go} page="reports" desktop />
      <button type="button" onClick={openAssistant}>
        问助手
      </button>
    </>
  ),
});
