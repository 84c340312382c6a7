/*
 * Draws the head fields of a package as controlled inputs: each shows its value from `draft` and
 * hands a change straight to `set`, as an object with that one field. It keeps no state and checks
 * no day while typing; that is left to findMistake in packageForm.
 */
import type { BidPackage } from "../../../../core/records/bids";
import { Card } from "../../../../ui/Card";
import { DateInput } from "../../../../ui/DateInput";
import { Field } from "../../../../ui/Field";
import { TextField } from "../../../../ui/TextField";

interface PackageFieldsProps {
  draft: BidPackage;
  /**
   * Takes only what has changed, so the inputs need to know nothing of the rest of the package.
   */
  set: (fields: Partial<BidPackage>) => void;
}

/** For what and for whom the firms quote. */
export const PackageFields = ({ draft, set }: PackageFieldsProps) => (
  <Card>
    <div className="bid-fields">
      <TextField
        label="项目名称"
        maxLength={60}
        value={draft.projectName}
        onChange={(projectName) => set({ projectName })}
      />
      <TextField
        label="采购人 / 甲方"
        maxLength={60}
        value={draft.purchaserName}
        onChange={(purchaserName) => set({ purchaserName })}
      />
      <TextField
        label="项目编号（可选）"
        maxLength={60}
        value={draft.projectNo}
        onChange={(projectNo) => set({ projectNo })}
      />
      <Field label="报价日期 / 有效期止">
        <DateInput label="报价日期" value={draft.bidDate} onChange={(bidDate) => set({ bidDate })} />
        <DateInput optional label="有效期止" value={draft.deadline} onChange={(deadline) => set({ deadline })} />
      </Field>
    </div>
  </Card>
);
