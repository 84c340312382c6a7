import { type ClipboardEvent, type KeyboardEvent, useEffect, useRef } from "react";
import { IS_LOCAL_EDITION } from "../../../core/edition";
import { Button } from "../../../ui/Button";
import { useFilePicker } from "../../../ui/useFilePicker";
import { useTextHeight } from "../../../ui/useTextHeight";
import { useAssistant } from "../assistant";
import { ATTACHMENT_ACCEPT, clipboardFiles } from "../attachments";
import { usePart } from "../store";
import { useAttach } from "../useAttach";
import { Attachments } from "./Attachments";

const LONGEST = 300;
const COUNTED_FROM = 240;

const EXAMPLES = {
  desktop: "例如：本月未结的单据 / 哪些客户欠款超过 5000 / 附上发票说「帮我记账」",
  phone: "例如：客人赊账怎么记 / 哪些客户欠款超过 5000 / 附上门头图问「这个门头多少钱」",
};

const FILE_HINTS = [
  "多文件会逐个本机解析，再合并成一张开单草稿；Excel / CSV 会走本机旧账导入（先预演、确认后才写入），说「开单」「报价」就照表拟草稿",
  !IS_LOCAL_EDITION && "；问「这是什么 / 识别」时图片会压到长边 1280px 发给视觉模型（原图不出本机）",
  "。门头估价、发票 / 收款截图请一次发一个。",
];

/** The key that ends a composition of Chinese input also arrives here; in some of them only its old code says so. */
const COMPOSING_KEY = 229;

/** Where the user types. What stands here is taken by "发送" alone. */
export function Composer() {
  const { conversation, sender, desktop } = useAssistant();
  const input = usePart(conversation, (state) => state.input);
  const isBusy = usePart(conversation, (state) => state.work !== null);
  const hasFiles = usePart(conversation, (state) => state.attachments.length > 0);
  const attach = useAttach();
  const picker = useFilePicker({ accept: ATTACHMENT_ACCEPT, multiple: true, onFiles: attach });
  const box = useRef<HTMLTextAreaElement>(null);
  useTextHeight(box, input);

  const wasBusy = useRef(isBusy);
  useEffect(() => {
    if (wasBusy.current === isBusy) return;
    wasBusy.current = isBusy;
    // The button that sent or stopped an answer is gone, or out of order: whoever goes on types here.
    const { activeElement, body } = document;
    const isLost = activeElement === body || activeElement?.matches(".assistant :disabled");
    if (isLost && !document.querySelector(".modal-mask")) box.current?.focus();
  }, [isBusy]);

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== "Enter" || event.shiftKey) return;
    if (event.nativeEvent.isComposing || event.keyCode === COMPOSING_KEY) return;
    event.preventDefault();
    sender.sendInput();
  };
  const onPaste = (event: ClipboardEvent) => {
    const files = clipboardFiles(event.clipboardData, conversation.state.attachments);
    if (files.length === 0) return;
    event.preventDefault();
    attach(files);
  };
  const isEmpty = !input.trim() && !hasFiles;

  return (
    <>
      <form
        className="compose"
        onSubmit={(event) => {
          event.preventDefault();
          sender.sendInput();
        }}
      >
        <Attachments />
        {picker.input}
        <Button
          kind="ghost"
          small
          icon="paperclip"
          aria-label="添加文件"
          title="上传 PDF / 图片 / Excel（一次最多 5 个；也可以直接把文件拖进面板）"
          disabled={isBusy}
          onClick={picker.pick}
        />
        <textarea
          ref={box}
          rows={1}
          maxLength={LONGEST}
          placeholder={desktop ? EXAMPLES.desktop : EXAMPLES.phone}
          aria-label="给Wrenna发消息（Enter 发送，Shift+Enter 换行）"
          value={input}
          onChange={({ currentTarget }) => conversation.set({ input: currentTarget.value })}
          onKeyDown={onKeyDown}
          onPaste={onPaste}
        />
        <SendOrStop isEmpty={isEmpty} />
      </form>
      {input.length >= COUNTED_FROM && (
        <p className={input.length >= LONGEST ? "promise bad" : "promise"} role="status">
          {`已输入 ${input.length}/${LONGEST} 字${input.length >= LONGEST ? "，已达上限，请删减后再发送" : ""}`}
        </p>
      )}
      {hasFiles && <p className="promise">{FILE_HINTS}</p>}
    </>
  );
}

/** Sends what is typed; while an answer is on its way, ends it, here or on the service. */
function SendOrStop({ isEmpty }: { isEmpty: boolean }) {
  const { conversation, tasks } = useAssistant();
  const isBusy = usePart(conversation, ({ work }) => work !== null);
  const isTask = usePart(conversation, ({ messages }) => messages.at(-1)?.harness?.live === true);
  const canStop = usePart(conversation, ({ work }) => !!work?.asked) || isTask;
  // Two buttons, not one that changes: the press that stops would also send what is typed.
  if (canStop) {
    return (
      <Button key="stop" small onClick={() => (isTask ? tasks.stop() : conversation.stop())}>
        停止
      </Button>
    );
  }
  const isDisabled = isEmpty || isBusy;
  return (
    <Button key="send" type="submit" small kind={isDisabled ? undefined : "primary"} disabled={isDisabled}>
      发送
    </Button>
  );
}
