import { readsPhones } from "../core/figureRights";
import { matchCustomer } from "../core/names/searchText";
import { useApp } from "../state/useApp";
import { RecordChoice } from "./RecordChoice";

interface CustomerChoiceProps {
  label: string;
  /** The words for no customer. */
  none: string;
  chosen: string;
  /** Gets the empty text for none. */
  onChange: (id: string) => void;
}

/** One of the shop's customers. */
export function CustomerChoice(choice: CustomerChoiceProps) {
  const { customers, can } = useApp();
  const showsPhones = readsPhones(can);
  return (
    <RecordChoice
      {...choice}
      records={customers}
      find={(all, typed) => all.filter((customer) => matchCustomer(typed, customer))}
      detailOf={({ phone }) => (showsPhones ? phone : "")}
    />
  );
}
