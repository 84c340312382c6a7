/*
 * Lets a form choose a supplier by typing, matched against name, contact and phone; the list and
 * the half-typed text are RecordChoice's part. The caller gets the id together with the name,
 * whether the supplier was picked or has just been added.
 */
import { matchAnyField } from "../core/names/searchText";
import { buildSupplier, suppliersByName } from "../core/purchasing";
import { useApp } from "../state/useApp";
import { RecordChoice } from "./RecordChoice";
import { useSaving } from "./useSaving";

interface SupplierChoiceProps {
  label: string;
  /** The words for no supplier. */
  none: string;
  isNeeded?: boolean;
  chosen: string;
  /** What the record calls its supplier, who may have been deleted. */
  name?: string;
  /** Gets empty texts for none. */
  onChange: (id: string, name: string) => void;
}

/** One of the shop's suppliers, or a new one. */
export function SupplierChoice({ chosen, name, onChange, ...choice }: SupplierChoiceProps) {
  const { suppliers, can, saveSupplier, toast } = useApp();
  const mayAdd = can("viewPurchases");
  const { save } = useSaving();
  const add = (name: string) =>
    save(async () => {
      const supplier = { ...buildSupplier(), name };
      // Saved before it is chosen: when this fails, neither the message nor `onChange` runs, so
      // the caller does not get the id of a supplier that was not saved.
      await saveSupplier(supplier, null);
      toast(`已新增供货商「${name}」，联系方式可到「供货商管理」补填`);
      onChange(supplier.id, name);
    });
  const isGone = chosen !== "" && suppliers.every(({ id }) => id !== chosen);
  // Inactive, so it is not offered for typed text, yet RecordChoice finds it by id: a deleted 晨光
  // still reads 晨光（已删除）.
  const gone = { id: chosen, name: name ? `${name}（已删除）` : "已删除供货商", contact: "", phone: "", active: false };
  return (
    <RecordChoice
      {...choice}
      emptyText={mayAdd ? "没有这家供货商，输入名称就能新增" : "没有这家供货商"}
      newOne={mayAdd ? { text: (name) => `新增供货商「${name}」`, add } : undefined}
      records={[...suppliersByName(suppliers), ...(isGone ? [gone] : [])]}
      find={(all, typed) => all.filter(({ name, contact, phone }) => matchAnyField(typed, [name, contact, phone]))}
      detailOf={({ contact, phone }) => `${contact} ${phone}`.trim()}
      chosen={chosen}
      onChange={(id) => onChange(id, suppliers.find((each) => each.id === id)?.name ?? "")}
    />
  );
}
