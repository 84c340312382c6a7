import { formatMoney } from "../../core/basics/numbers";
import { Card } from "../../ui/Card";
import { Problems } from "./Problems";
import type { WriteResult } from "./useMigration";

/** How the last import ended. */
export const ResultCard = ({ created, failed, errors, refused, wipes, namedCustomers }: WriteResult) => (
  <Card icon="check" title="导入结果">
    <div className="stack">
      <p>
        已写入 <b>{created}</b> 条{failed > 0 && `，失败 ${failed} 条`}
        {namedCustomers > 0 && `，其中 ${namedCustomers} 条是自动建档的客户`}。
        {refused.length > 0 && `${refused.length} 行没有导入，以后也能在「导入批次」里下载问题清单。`}
        {failed + refused.length === 0 && "可继续导入下一种数据类型。"}
      </p>
      {wipes.orders > 0 && (
        <p>
          {`其中 ${wipes.orders} 单有差额，合计 ${formatMoney(wipes.amount)} 元按抹零处理 （抹零不改应收，这部分也不再是欠款）。`}
        </p>
      )}
      <Problems tone="bad" lines={[...errors, ...refused]} />
    </div>
  </Card>
);
