import { type AnimationEvent, useEffect, useEffectEvent } from "react";
import { formatFixed, formatMoney } from "../../../core/numbers";
import type { Order } from "../../../core/records/order";
import { OrderPreviewImage } from "../pictures/OrderPreviewImage";

/** The row goes even where the end of its sliding is never reported. */
const LATEST_CLOSE_MS = 420;

interface OrderDetailsProps {
  order: Order;
  isClosing: boolean;
  showsPerformance: boolean;
  onClosed: () => void;
}

/** The lines of an order, sliding open under its row. */
export function OrderDetails({ order, isClosing, showsPerformance, onClosed }: OrderDetailsProps) {
  const close = useEffectEvent(onClosed);
  useEffect(() => {
    if (!isClosing) return;
    const timer = setTimeout(() => close(), LATEST_CLOSE_MS);
    return () => clearTimeout(timer);
  }, [isClosing]);

  return (
    <tr className="order-details">
      <td colSpan={13}>
        <div
          className={isClosing ? "closing" : undefined}
          onAnimationEnd={(event: AnimationEvent) => {
            if (isClosing && event.target === event.currentTarget) onClosed();
          }}
        >
          <div>
            <table className="data" data-col-resize="off">
              <thead>
                <tr>
                  <th>#</th>
                  <th>货品 / 项目</th>
                  <th>规格</th>
                  <th className="num">份数</th>
                  <th className="num">计量明细</th>
                  <th className="num">数量</th>
                  <th>单位</th>
                  <th className="num">实价</th>
                  <th className="num">金额</th>
                  {showsPerformance && <th className="num">员工绩效</th>}
                </tr>
              </thead>
              <tbody>
                {order.items.map((item, index) => (
                  <tr key={index}>
                    <td>{index + 1}</td>
                    <td>{item.name || "（未命名）"}</td>
                    <td>{item.spec || "-"}</td>
                    <td className="num">{item.copies}</td>
                    <td className="num">{item.qtyExpr || item.qtyPerCopy}</td>
                    <td className="num">{formatFixed(item.qty)}</td>
                    <td>{item.unit}</td>
                    <td className="num">{formatMoney(item.price)}</td>
                    <td className="num">{formatMoney(item.amount)}</td>
                    {showsPerformance && <td className="num">{formatMoney(item.performance)}</td>}
                  </tr>
                ))}
              </tbody>
            </table>
            {order.remark && <p>备注：{order.remark}</p>}
            <OrderPreviewImage imageId={order.previewImageId} />
          </div>
        </div>
      </td>
    </tr>
  );
}
