import { useState } from "react";
import type { CustomerContact } from "../../../core/records/customer";
import { Button } from "../../../ui/Button";
import { Field } from "../../../ui/Field";
import { onFirstPress } from "../../../ui/firstPress";
import { RemoveCell } from "../../../ui/sheetCells";
import { newContact } from "../customerForm";

const COLUMNS = [
  { field: "name", label: "姓名" },
  { field: "phone", label: "手机" },
  { field: "dept", label: "部门" },
  { field: "duty", label: "职务" },
  { field: "remark", label: "备注" },
] as const satisfies readonly { field: keyof CustomerContact; label: string }[];

interface ContactsFieldProps {
  contacts: readonly CustomerContact[];
  onChange: (contacts: CustomerContact[]) => void;
}

/** Everybody else who comes from this customer. */
export function ContactsField({ contacts, onChange }: ContactsFieldProps) {
  const [added, setAdded] = useState("");
  const add = () => {
    const contact = newContact();
    setAdded(contact.id);
    onChange([...contacts, contact]);
  };
  return (
    <Field
      tight
      className="whole"
      label="其他联系人"
      hint="同一个单位来过多个人就记在这里：开单时「本单联络」能直接挑，选了还会把手机号带到本单电话"
    >
      <div className="parts">
        {contacts.length > 0 && (
          <div className="sheet-box">
            <table className="data sheet" data-col-resize="off">
              <thead>
                <tr>
                  {COLUMNS.map(({ field, label }) => (
                    <th key={field}>{label}</th>
                  ))}
                  <th aria-label="删除" className="remove-column" />
                </tr>
              </thead>
              <tbody>
                {contacts.map((contact) => (
                  <tr key={contact.id}>
                    {COLUMNS.map(({ field, label }) => (
                      <td key={field}>
                        <input
                          type={field === "phone" ? "tel" : "text"}
                          className="input"
                          aria-label={label}
                          title={contact[field] || undefined}
                          autoFocus={field === "name" && contact.id === added}
                          value={contact[field]}
                          onChange={({ target }) =>
                            onChange(
                              contacts.map((each) => (each === contact ? { ...each, [field]: target.value } : each)),
                            )
                          }
                        />
                      </td>
                    ))}
                    <RemoveCell
                      label="删除该联系人"
                      onRemove={() => onChange(contacts.filter((each) => each !== contact))}
                    />
                  </tr>
                ))}
              </tbody>
            </table>
          </div>
        )}
        <Button small icon="plus" onClick={onFirstPress(add)}>
          添加联系人
        </Button>
      </div>
    </Field>
  );
}
