import { formatMoney } from "../core/basics/numbers";
import type { Money } from "../core/records/common";
import { useApp } from "../state/useApp";
import { Button } from "../ui/Button";

/** Money for a debt that the shop gave up is no overpayment: it can be taken once the debt is there again. */
export function WrittenOff({ amount, onRevoke }: { amount: Money; onRevoke: () => void }) {
  const { isOwner } = useApp();
  const given = formatMoney(amount);
  return (
    <small className="warn">
      {`本单已核销 ${given}。客户又来付这 ${given}：先`}
      {isOwner ? (
        <Button kind="link" onClick={onRevoke}>
          撤销核销
        </Button>
      ) : (
        "请店长到「应收账款」撤销核销"
      )}
      ，再收款
    </small>
  );
}
