import { readsPhones } from "../core/figureRights";
import { useApp } from "../state/useApp";
import { TextField } from "../ui/TextField";

interface CustomerPhoneFieldProps {
  value: string;
  /** What the form holds of the stored record for whoever may not read it. */
  unseen: string;
  onChange: (phone: string) => void;
}

/** The customer's number on an order or a quote. Who may not read the stored one can still write another in its place. */
export function CustomerPhoneField({ value, unseen, onChange }: CustomerPhoneFieldProps) {
  const { can } = useApp();
  const kept = readsPhones(can) ? "" : unseen;
  const isHidden = kept !== "" && value === kept;
  return (
    <TextField
      tight
      label="联系电话"
      type="tel"
      placeholder={isHidden ? "已有电话，不显示" : undefined}
      value={isHidden ? "" : value}
      onChange={(phone) => onChange(phone || kept)}
    />
  );
}
