import { formatMoney } from "../../core/basics/numbers";
import { Card } from "../../ui/Card";
import { Notice } from "../../ui/Notice";
import type { WriteResult } from "./useMigration";

const MOST_ERRORS = 200;

/** How the last import ended. */
export const ResultCard = ({ created, failed, errors, wipes, namedCustomers }: WriteResult) => (
  <Card icon="check" title="导入结果">
    <div className="stack">
      <p>
        已写入 <b>{created}</b> 条{failed > 0 && `，失败 ${failed} 条`}
        {namedCustomers > 0 && `，其中 ${namedCustomers} 条是自动建档的客户`}。
        {failed > 0 ? "失败条目的原因见下方批次与问题清单。" : "可继续导入下一种数据类型。"}
      </p>
      {wipes.orders > 0 && (
        <p>
          {`其中 ${wipes.orders} 单有差额，合计 ${formatMoney(wipes.amount)} 元按抹零处理 （抹零不改应收，这部分也不再是欠款）。`}
        </p>
      )}
      {errors.length > 0 && (
        <Notice tone="bad">
          <ul className="problems">
            {errors.slice(0, MOST_ERRORS).map((error, index) => (
              <li key={index}>{error}</li>
            ))}
            {errors.length > MOST_ERRORS && <li>{`……还有 ${errors.length - MOST_ERRORS} 条`}</li>}
          </ul>
        </Notice>
      )}
    </div>
  </Card>
);
