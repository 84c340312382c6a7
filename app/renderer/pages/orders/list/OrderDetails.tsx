import { formatFixed, formatMoney, formatPrice } from "../../../core/basics/numbers";
import type { Order } from "../../../core/records/order";
import { UploadRefusal } from "../../../parts/NotUploaded";
import { OrderPreviewImage } from "../../../parts/pictures/OrderPreviewImage";
import { LineBlocks } from "../../../ui/LineBlock";
import { roomFor } from "../../../ui/table/DataTable";
import { PaidDays } from "./PaidDays";

const LINES_IN_SIGHT = 20;

const rem = (width: number) => ({ width: `${width}rem` });

/** The lines of an order, under its row. */
export const OrderDetails = ({ order, showsPerformance }: { order: Order; showsPerformance: boolean }) => (
  <>
    <UploadRefusal id={order.id} />
    <table className="data" data-col-resize="off">
      <thead>
        <tr>
          <th style={rem(3)}>#</th>
          {/* In a narrow window the texts give way, the figures never. */}
          <th>货品 / 项目</th>
          <th>规格</th>
          <th className="num" style={rem(3.5)}>
            份数
          </th>
          <th className="num" style={rem(Math.max(6.5, ...order.items.map(({ qtyExpr }) => roomFor(qtyExpr))))}>
            计量明细
          </th>
          <th className="num" style={rem(5.667)}>
            数量
          </th>
          <th style={rem(4)}>单位</th>
          <th className="num" style={rem(5)}>
            实价
          </th>
          <th
            className="num"
            style={rem(Math.max(6.5, ...order.items.map(({ amount }) => roomFor(formatMoney(amount)))))}
          >
            金额
          </th>
          {showsPerformance && (
            <th className="num" style={rem(5.667)}>
              员工绩效
            </th>
          )}
        </tr>
      </thead>
      <LineBlocks lines={order.items} inSight={LINES_IN_SIGHT}>
        {(item, index) => (
          <tr key={index}>
            <td>{index + 1}</td>
            <td title={item.name}>{item.name || "（未命名）"}</td>
            <td title={item.spec}>{item.spec === item.name ? "-" : item.spec || "-"}</td>
            <td className="num">{item.copies}</td>
            <td className="num">{item.qtyExpr || item.qtyPerCopy}</td>
            <td className="num">{formatFixed(item.qty)}</td>
            <td>{item.unit}</td>
            <td className="num">{formatPrice(item.price)}</td>
            <td className="num">{formatMoney(item.amount)}</td>
            {showsPerformance && <td className="num">{formatMoney(item.performance)}</td>}
          </tr>
        )}
      </LineBlocks>
    </table>
    <PaidDays order={order} />
    {order.remark && <p>备注：{order.remark}</p>}
    <OrderPreviewImage imageId={order.previewImageId} />
  </>
);
