import { useEffect, useMemo, useRef } from "react";
import { publishOrderDraftHandoff, publishQuoteDraftHandoff } from "../../../extract/drafts/publishDrafts";
import type { Go } from "../../../parts/navigation";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Modal } from "../../../ui/Modal";
import { Notice } from "../../../ui/Notice";
import "../pricing.css";
import { CalculatorFields } from "./CalculatorFields";
import { CalculatorResult } from "./CalculatorResult";
import { activeRules, type Calculation, calculateJob } from "./calculation";
import { buildOrderDraftFromCalc, buildQuoteDraftFromCalc } from "./calculationDrafts";
import { recordCalculation } from "./recordCalculation";
import { useCalculator } from "./useCalculator";

interface CalculatorDialogProps {
  onClose: () => void;
  go: Go;
}

/** Prices a job by the shop's price book, beside the customer, and begins a quote or an order with it. */
export const QuoteCalculator = ({ open, ...dialog }: CalculatorDialogProps & { open: boolean }) =>
  open ? <CalculatorDialog {...dialog} /> : null;

const TARGETS = {
  quote: {
    page: "quoteEdit",
    publish: (job: Calculation) => publishQuoteDraftHandoff(buildQuoteDraftFromCalc(job)),
    done: "报价草稿已带入，请核对后保存",
  },
  order: {
    page: "new",
    publish: (job: Calculation) => publishOrderDraftHandoff(buildOrderDraftFromCalc(job)),
    done: "开单草稿已带入，请核对后保存",
  },
} as const;

function CalculatorDialog({ onClose, go }: CalculatorDialogProps) {
  const { customers, products, can, canWrite, writeBlockReason, toast } = useApp();
  const { opened, fault, read, change } = useCalculator();
  const { isSaving: isRecording, save } = useSaving();
  const showsCost = can("viewCost");

  // Whoever closes the dialog wants no draft any more, even if the service has not answered yet.
  const isOpen = useRef(true);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  const priced = useMemo(
    () => opened && calculateJob(opened.form, opened.version, { customers, products, showsCost }),
    [opened, customers, products, showsCost],
  );
  const job = priced && "result" in priced ? priced : undefined;
  const hasRules = opened !== undefined && activeRules(opened.version.book).length > 0;

  const handOver = (calculation: Calculation, target: keyof typeof TARGETS) =>
    save(async () => {
      const { page, publish, done } = TARGETS[target];
      const refused = await recordCalculation(calculation);
      if (!isOpen.current) return;
      if (refused) {
        if (refused.isOutdated) read();
        throw new Error(refused.message);
      }
      publish(calculation);
      toast(done);
      onClose();
      go(page);
    });

  const handOverButton = (target: keyof typeof TARGETS, text: string) => (
    <Button
      kind={target === "quote" ? "primary" : undefined}
      disabled={!job || !canWrite || isRecording}
      title={canWrite ? undefined : writeBlockReason || "当前为只读状态"}
      onClick={() => job && handOver(job, target)}
    >
      {isRecording ? "记录中…" : text}
    </Button>
  );
  const footer = (
    <>
      <Button onClick={onClose}>关闭</Button>
      {handOverButton("order", "带入开单")}
      {handOverButton("quote", "带入报价单")}
    </>
  );

  return (
    <Modal title="算价" size="wide" onClose={onClose} footer={footer}>
      {!opened && !fault && <p className="muted">正在读取本店价目表…</p>}
      {!opened && fault && (
        <Notice
          tone="warn"
          actions={
            <Button icon="refresh" onClick={read}>
              重试
            </Button>
          }
        >
          {`读取价目表失败：${fault}`}
        </Notice>
      )}
      {opened && !hasRules && priced && "fault" in priced && <p className="muted">{priced.fault}</p>}
      {opened && hasRules && (
        <div className="beside calculator">
          <CalculatorFields form={opened.form} book={opened.version.book} onChange={change} isHeld={isRecording} />
          <section className="rail" aria-label="算价结果" aria-live="polite">
            <div className="rail-body">
              {opened.isRenewed && (
                <Notice tone="warn">{`价目表刚更新为 v${opened.version.version}，已按新价重算，请核对后再带入`}</Notice>
              )}
              {priced &&
                ("result" in priced ? <CalculatorResult job={priced} /> : <Notice tone="warn">{priced.fault}</Notice>)}
            </div>
          </section>
        </div>
      )}
    </Modal>
  );
}
