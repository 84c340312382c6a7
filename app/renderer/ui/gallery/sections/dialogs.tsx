import { useState } from "react";
import type { DiffKind } from "../../../core/vocabulary";
import { Button } from "../../Button";
import { Card } from "../../Card";
import { ConfirmDialog } from "../../ConfirmDialog";
import { Field } from "../../Field";
import { Modal } from "../../Modal";
import { SettleDifferenceChooser } from "../../SettleDifferenceChooser";
import { Switch } from "../../Switch";

export const title = "对话框";

const SIZES = ["narrow", "normal", "manage", "wide", "full"] as const;

function EditDialog({ size, onClose }: { size: (typeof SIZES)[number]; onClose: () => void }) {
  const [asking, setAsking] = useState(false);
  const [isActive, setActive] = useState(true);
  const footer = (
    <>
      <Button onClick={onClose}>取消</Button>
      <Button kind="danger" onClick={() => setAsking(true)}>
        删除
      </Button>
      <Button kind="primary">保存</Button>
    </>
  );
  return (
    <Modal title="编辑客户" size={size} onClose={onClose} footer={footer}>
      <div className="form-grid">
        <Field label="客户编号">
          <input className="input" disabled value="KH0012" />
        </Field>
        <Field label="客户名称">
          <input className="input" defaultValue="启明小学" />
        </Field>
        <Field label="联系人">
          <input className="input" />
        </Field>
        <Switch label="启用" checked={isActive} onChange={setActive} />
      </div>
      {asking && (
        <ConfirmDialog
          title="删除客户档案"
          message={
            <>
              即将删除客户 <b>启明小学</b>。<br />
              历史单据会保留，但该客户不再出现在档案与应收账款里。
            </>
          }
          confirmText="确认删除"
          danger
          onCancel={() => setAsking(false)}
          onConfirm={onClose}
        />
      )}
    </Modal>
  );
}

function Settlement({ diff }: { diff: number }) {
  const [kind, setKind] = useState<DiffKind>("");
  const [active, setActive] = useState<"wipe" | "keep" | null>(null);
  const [reason, setReason] = useState("");
  return (
    <SettleDifferenceChooser
      diff={diff}
      kind={kind}
      onKind={setKind}
      active={active}
      onWipe={() => setActive("wipe")}
      onKeep={() => setActive("keep")}
      onUndo={() => setActive(null)}
      wipeAllowed={diff < 100}
      wipeBlockedHint="抹零超过 1 元需要店主操作"
      reasonRequired={diff > 1}
      reason={reason}
      onReason={setReason}
    />
  );
}

export function Section() {
  const [size, setSize] = useState<(typeof SIZES)[number]>();
  const [leaving, setLeaving] = useState(false);
  const [rowClicks, setRowClicks] = useState(0);
  return (
    <>
      <Card>
        {/* biome-ignore lint/a11y/useKeyWithClickEvents: stands for a table row that a click expands. */}
        <div className="row" onClick={() => setRowClicks(rowClicks + 1)}>
          {SIZES.map((each) => (
            <Button key={each} onClick={() => setSize(each)}>
              {each}
            </Button>
          ))}
          <Button onClick={() => setLeaving(true)}>离开</Button>
          <span className="muted" data-testid="row-clicks">
            {rowClicks}
          </span>
          {size && <EditDialog size={size} onClose={() => setSize(undefined)} />}
          {leaving && (
            <ConfirmDialog
              title="重置当前单据"
              message="将清空当前录入的客户信息与全部明细，此操作不影响已保存的单据。"
              onCancel={() => setLeaving(false)}
              onConfirm={() => setLeaving(false)}
            />
          )}
        </div>
      </Card>
      <Card title="结算差额">
        <div className="stack">
          <Settlement diff={0.5} />
          <Settlement diff={3.2} />
          <Settlement diff={1280} />
        </div>
      </Card>
    </>
  );
}
