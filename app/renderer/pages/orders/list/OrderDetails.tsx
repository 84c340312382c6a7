import { formatFixed, formatMoney, formatPrice } from "../../../core/basics/numbers";
import type { Order } from "../../../core/records/order";
import { UploadRefusal } from "../../../parts/NotUploaded";
import { OrderPreviewImage } from "../../../parts/pictures/OrderPreviewImage";
import { LineBlocks } from "../../../ui/LineBlock";

const LINES_IN_SIGHT = 20;

/** The lines of an order, under its row. */
export const OrderDetails = ({ order, showsPerformance }: { order: Order; showsPerformance: boolean }) => (
  <>
    <UploadRefusal id={order.id} />
    <table className="data" data-col-resize="off">
      <thead>
        <tr>
          <th style={{ width: "3rem" }}>#</th>
          <th style={{ width: "28%" }}>货品 / 项目</th>
          <th style={{ width: "26%" }}>规格</th>
          <th className="num">份数</th>
          <th className="num">计量明细</th>
          <th className="num">数量</th>
          <th>单位</th>
          <th className="num">实价</th>
          <th className="num">金额</th>
          {showsPerformance && <th className="num">员工绩效</th>}
        </tr>
      </thead>
      <LineBlocks lines={order.items} inSight={LINES_IN_SIGHT}>
        {(item, index) => (
          <tr key={index}>
            <td>{index + 1}</td>
            <td title={item.name}>{item.name || "（未命名）"}</td>
            <td title={item.spec}>{item.spec || "-"}</td>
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
    {order.remark && <p>备注：{order.remark}</p>}
    <OrderPreviewImage imageId={order.previewImageId} />
  </>
);
