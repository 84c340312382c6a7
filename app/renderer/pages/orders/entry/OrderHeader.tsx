import type { ReactNode } from "react";
import { datePart, timePart } from "../../../core/basics/dates";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { DateInput } from "../../../ui/DateInput";
import { useNow } from "../../../ui/useNow";
import type { DocumentCode } from "./buildOrder";
import { chooseBusinessDate } from "./orderForm";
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
  const today = datePart(useNow());
  // An order of a day to come, such as one of 2072, is in no list until then.
  const isOfLater = !form.stored && datePart(form.businessDate) > today;
  const hasTime = !form.stored || timePart(form.stored.businessDate) !== "";
  const dateLabel = hasTime ? "业务日期（精确到分钟）" : "业务日期";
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
        <span>{dateLabel}</span>
        <DateInput
          withTime={hasTime}
          className="small"
          label={dateLabel}
          value={form.businessDate}
          onChange={(businessDate) =>
            change((current) => ({ ...chooseBusinessDate(current, businessDate), isDated: true }))
          }
        />
      </div>
      <div>
        <span>经手人员</span>
        <b>{form.stored?.operatorName || currentUser?.name}</b>
      </div>
      <div className="page-bar-end">
        {form.stored && <span className="tag info">修改中</span>}
        {isOfLater && <span className="tag warn">业务日期不是今天</span>}
        <Button small kind="ghost" icon="refresh" onClick={onReset}>
          重置
        </Button>
        {children}
      </div>
    </header>
  );
}
