/*
 * Shows tags, badges, toasts, notices and an empty state side by side, filled with fixed sample
 * data. A click on an example button puts a toast into local state; ToastHost draws the list and
 * names a toast by its id when it is to go.
 */
import { useState } from "react";
import type { Toast } from "../../../core/basics/toast";
import { Button } from "../../Button";
import { Card } from "../../Card";
import { EmptyState } from "../../EmptyState";
import { Icon } from "../../icons/Icon";
import { Notice } from "../../Notice";
import { ToastHost } from "../../ToastHost";

export const title = "提示";

/**
 * The id is left out because one example can be raised many times; the click adds it. The type is
 * both the button's text and its React key, so no two examples may share one.
 */
const EXAMPLES: Omit<Toast, "id">[] = [
  { type: "success", text: "已保存单据 GD2612310008" },
  { type: "error", text: "该客户预存余额为 120.00 元，不能删除；请先退款或冲正" },
  { type: "info", text: "临时价已取消，请确认新价格" },
];

export function Section() {
  const [toasts, setToasts] = useState<Toast[]>([]);
  // Counts up and never down, so that no id comes twice. The length of the list would not do: with
  // 0, 1 and 2 raised and 0 dismissed it is 2, the id of a toast still shown.
  const [raised, setRaised] = useState(0);
  return (
    <>
      <Card>
        <div className="row">
          {["ok 已结清", "info 部分结清", "warn 待审", "bad 未结清", "muted 停用"].map((words) => {
            // The first word is the class and the key, the second the text: "warn 待审" gives class
            // "tag warn". A further space in the text would cut it off there.
            const [tone, text] = words.split(" ");
            return (
              <span key={tone} className={`tag ${tone}`}>
                {text}
              </span>
            );
          })}
          <span className="chip badge-ok">
            <Icon name="check" size={14} /> 已同步
          </span>
          <span className="chip badge-busy">
            <Icon name="refresh" size={14} /> 同步中
          </span>
          <span className="chip badge-offline">
            <Icon name="warn" size={14} /> 离线 · 数据可能过期
          </span>
          <span className="avatar">林</span>
          <span className="spinner" />
          {EXAMPLES.map((toast) => (
            <Button
              key={toast.type}
              onClick={() => {
                // Keeps the newest four: with 0 to 3 on show, the next click adds 4 and drops 0.
                setToasts([...toasts, { ...toast, id: String(raised) }].slice(-4));
                setRaised(raised + 1);
              }}
            >
              {toast.type}
            </Button>
          ))}
        </div>
        <ToastHost toasts={toasts} onDismiss={(id) => setToasts(toasts.filter((toast) => toast.id !== id))} />
      </Card>
      <Notice
        tone="warn"
        title="当前还在使用默认密码"
        actions={
          <Button small kind="primary">
            去修改
          </Button>
        }
      >
        默认密码是公开的，被他人知道就能打开这台电脑上的全部账目。建议尽快修改登录密码。
      </Notice>
      <Notice icon="download" actions={<Button small>查看</Button>} onClose={() => {}}>
        新版本 1.48.0 已经可以安装。
      </Notice>
      <Notice tone="bad">有 3 条改动没有传到云端。</Notice>
      <Card>
        <EmptyState icon="order" text="没有符合条件的单据，换个筛选条件试试" />
      </Card>
    </>
  );
}
