import type { ReactNode } from "react";
import { FIRST_DAY, LAST_DAY } from "../../../core/dates";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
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

/** Number, date and operator of the order, and what can be done with it as a whole. */
export function OrderHeader({ entry: { form, change }, code, onRetryCode, onReset, children }: OrderHeaderProps) {
  const { currentUser } = useApp();
  return (
    <header className="page-bar">
      <div>
        <span>单据编号</span>
        <b className="num">
          {code.error ? (
            <Button kind="link" title={code.error} onClick={onRetryCode}>
              取号失败，点此重试
            </Button>
          ) : (
            form.stored?.code || code.text || "正在生成..."
          )}
        </b>
      </div>
      <div>
        <label htmlFor="business-date">业务日期（精确到分钟）</label>
        <input
          id="business-date"
          type="datetime-local"
          min={`${FIRST_DAY}T00:00`}
          max={`${LAST_DAY}T23:59`}
          className="input small num"
          value={toInput(form.businessDate)}
          onChange={(event) => {
            const businessDate = event.target.value.replace("T", " ");
            change((current) => ({ ...current, businessDate }));
          }}
        />
      </div>
      <div>
        <span>经手人员</span>
        <b>{currentUser?.name}</b>
      </div>
      <div className="page-bar-end">
        {form.stored && <span className="tag info">修改中</span>}
        <Button small kind="ghost" icon="refresh" onClick={onReset}>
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
