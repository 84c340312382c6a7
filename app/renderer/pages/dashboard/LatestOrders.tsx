import { formatMoney } from "../../core/basics/numbers";
import type { Go } from "../../parts/navigation";
import { Avatar } from "../../ui/Avatar";
import { Button } from "../../ui/Button";
import { Card } from "../../ui/Card";
import { EmptyState } from "../../ui/EmptyState";
import { orderPayTag } from "../../ui/orderPayTag";
import { Tag } from "../../ui/Tag";
import { customerNameOf, type ShopSummary } from "./figures";

export function LatestOrders({ go, shop: { latest, today } }: { go: Go; shop: ShopSummary }) {
  return (
    <Card
      list
      title="最近业务单据"
      actions={
        <Button small onClick={() => go("orders")}>
          查看全部
        </Button>
      }
    >
      <div className="list-scroll">
        <table className="data">
          <thead>
            <tr>
              <th>客户 / 项目</th>
              <th className="num" style={{ width: "10rem" }}>
                金额（元）
              </th>
              <th style={{ width: "9rem" }}>收款状态</th>
              <th className="row-actions" style={{ width: "5.5rem" }}>
                操作
              </th>
            </tr>
          </thead>
          <tbody>
            {latest.map((order) => {
              const tag = orderPayTag(order);
              const [name, task] = [customerNameOf(order), order.projectName || order.code];
              return (
                <tr key={order.id}>
                  <td title={`${name}\n${task}`}>
                    <div className="person">
                      <Avatar name={order.customerName} fallback="散" />
                      <div>
                        {name}
                        <small>{task}</small>
                      </div>
                    </div>
                  </td>
                  <td className="num">{formatMoney(order.totalAmount)}</td>
                  <td>
                    <Tag tone={tag.cls} quiet={tag.cls === "ok"}>
                      {tag.text}
                    </Tag>
                  </td>
                  <td className="row-actions">
                    <div>
                      <Button onClick={() => go("receipt", { id: order.id, from: "dashboard" })}>详情</Button>
                    </div>
                  </td>
                </tr>
              );
            })}
          </tbody>
        </table>
      </div>
      {latest.length === 0 && (
        <EmptyState
          icon="order"
          // The count on the same page has the approved orders, which staff don't see here.
          text={today.count > 0 ? "今天的单据都已审核，这里不再显示" : "今天还没有单据，点「开始开单」开第一单"}
        />
      )}
      <footer className="card-foot">
        每一笔往来，都有迹可循
        <span className="spacer" />
        最近 {latest.length} 笔
      </footer>
    </Card>
  );
}
