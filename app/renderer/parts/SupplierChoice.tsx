import { matchAnyField } from "../core/names/searchText";
import { suppliersByName } from "../core/purchasing";
import { useApp } from "../state/useApp";
import { RecordChoice } from "./RecordChoice";

interface SupplierChoiceProps {
  label: string;
  /** The words for no supplier. */
  none: string;
  isNeeded?: boolean;
  chosen: string;
  /** What the record calls its supplier, who may have been deleted. */
  name?: string;
  /** Gets the empty text for none. */
  onChange: (id: string) => void;
}

/** One of the shop's suppliers. */
export function SupplierChoice({ chosen, name, ...choice }: SupplierChoiceProps) {
  const { suppliers } = useApp();
  const isGone = chosen !== "" && suppliers.every(({ id }) => id !== chosen);
  const gone = { id: chosen, name: name ? `${name}（已删除）` : "已删除供货商", contact: "", phone: "", active: false };
  return (
    <RecordChoice
      {...choice}
      emptyText="没有这家供货商，先到「供货商管理」登记"
      records={[...suppliersByName(suppliers), ...(isGone ? [gone] : [])]}
      matches={(typed, supplier) => matchAnyField(typed, [supplier.name, supplier.contact, supplier.phone])}
      detailOf={({ contact, phone }) => `${contact} ${phone}`.trim()}
      chosen={chosen}
    />
  );
}
