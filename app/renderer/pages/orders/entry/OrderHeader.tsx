import type { ReactNode } from "react";
import { FIRST_DAY, LAST_DAY } from "../../../core/dates";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Field } from "../../../ui/Field";
import type { DocumentCode } from "./buildOrder";
import type { OrderEntry } from "./useOrderEntry";

interface OrderHeaderProps {
  entry: OrderEntry;
  code: DocumentCode;
  onRetryCode: () => void;
  onReset: () => void;
  /** At the right end. */
  children: ReactNode;
}

/** Number, date and operator of the order, and the quick way to save it. */
export function OrderHeader({ entry: { form, change }, code, onRetryCode, onReset, children }: OrderHeaderProps) {
  const { currentUser } = useApp();
  return (
    <header className="card order-head">
      <div className="order-head-fields">
        <div className="field">
          <span>单据编号</span>
          <output className="num">
            {code.error ? (
              <button type="button" className="link" title={code.error} onClick={onRetryCode}>
                取号失败，点此重试
              </button>
            ) : (
              form.stored?.code || code.text || "正在生成..."
            )}
          </output>
        </div>
        <Field label="业务日期（精确到分钟）">
          <input
            type="datetime-local"
            min={`${FIRST_DAY}T00:00`}
            max={`${LAST_DAY}T23:59`}
            className="input small"
            value={toInput(form.businessDate)}
            onChange={(event) => {
              const businessDate = event.target.value.replace("T", " ");
              change((current) => ({ ...current, businessDate }));
            }}
          />
        </Field>
        <Field label="经手人员">
          <input type="text" className="input small" readOnly value={currentUser?.name ?? ""} />
        </Field>
      </div>
      <div className="row order-head-actions">
        {form.stored && <span className="tag info">修改中</span>}
        <Button kind="ghost" icon="refresh" onClick={onReset}>
          重置
        </Button>
        {children}
      </div>
    </header>
  );
}

/** Imported orders may have a date without a time. */
const toInput = (businessDate: string) =>
  businessDate.length > 10 ? businessDate.slice(0, 16).replace(" ", "T") : businessDate && `${businessDate}T00:00`;
