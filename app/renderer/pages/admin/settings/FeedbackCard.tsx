import { useRef, useState } from "react";
import { sendFeedback } from "../../../cloud/errorReports";
import { getDeviceTag } from "../../../cloud/session";
import { APP_VERSION } from "../../../core/edition";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Card } from "../../../ui/Card";
import { Field } from "../../../ui/Field";
import { TextField } from "../../../ui/TextField";

/** Tells the makers of the program about a problem. */
export function FeedbackCard() {
  const { toast } = useApp();
  const [deviceTag] = useState(getDeviceTag);
  const [text, setText] = useState("");
  const [code, setCode] = useState("");
  const { isSaving: isSending, save } = useSaving();

  const submit = () =>
    save(
      async () => {
        setCode(await sendFeedback(text.trim()));
        setText("");
        toast("反馈已提交");
      },
      (message) => `反馈没发出去：${message}`,
    );

  return (
    <Card icon="chat" title="遇到问题？反馈" note={`版本 ${APP_VERSION} · 设备 ${deviceTag}`}>
      <div className="settings">
        <TextField
          label="简单描述一下遇到的问题"
          hint="越具体越好：在哪一步、点了什么、看到什么提示"
          rows={3}
          placeholder="例如：点「保存单据」之后一直转圈，等了很久没有反应"
          value={text}
          onChange={setText}
        />
        {code && <FeedbackCode code={code} />}
      </div>
      <div className="told">
        <p className="note">
          {code ? (
            "服务方凭这个码就能看到本次的完整现场（版本、设备、页面与最近的错误记录），不需要你再截图说明。"
          ) : (
            <>
              提交时会自动带上软件版本、设备标识、当前页面、待上传条数与最近几条错误记录，
              <b>不会上传任何单据、客户或金额内容</b>。
            </>
          )}
        </p>
        <Button disabled={isSending || !text.trim()} onClick={submit}>
          {isSending ? "正在提交..." : "提交反馈"}
        </Button>
      </div>
    </Card>
  );
}

function FeedbackCode({ code }: { code: string }) {
  const { toast } = useApp();
  const box = useRef<HTMLInputElement>(null);
  const copy = async () => {
    try {
      await navigator.clipboard.writeText(code);
      toast("反馈码已复制");
    } catch {
      box.current?.select();
      toast("请选中上面的输入框手动复制", "info");
    }
  };
  return (
    <Field label="反馈码（把这一串告诉服务方）">
      <input ref={box} className="input feedback-code" aria-label="反馈码" readOnly value={code} />
      <Button onClick={copy}>复制</Button>
    </Field>
  );
}
