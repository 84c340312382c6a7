import type { Supplier } from "../../../core/records/purchasing";
import { trimmed } from "../../../core/texts";
import { PURCHASE_CATEGORIES } from "../../../core/vocabulary";
import { SaveFooter } from "../../../parts/SaveFooter";
import type { RecordEditor } from "../../../parts/useRecordEditor";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { Field } from "../../../ui/Field";
import { Modal } from "../../../ui/Modal";
import { SuggestInput } from "../../../ui/SuggestInput";

interface SupplierEditorProps {
  form: Supplier;
  stored: Supplier | null;
  editing: RecordEditor<"suppliers">;
}

export function SupplierEditor({ form, stored, editing }: SupplierEditorProps) {
  const { saveSupplier, toast } = useApp();
  const { change, reread, close } = editing;
  const saving = useSaving();
  const set = (fields: Partial<Supplier>) => change((current) => ({ ...current, ...fields }));

  const save = async () => {
    if (trimmed(form.name) === "") return toast("请填写供货商名称", "error");
    if (!(await saving.save(() => saveSupplier(form, stored)))) return reread();
    toast(`供货商「${form.name}」已保存`);
    close();
  };

  return (
    <Modal
      title={stored ? "编辑供货商" : "新增供货商"}
      onClose={saving.isSaving ? () => {} : close}
      footer={<SaveFooter text="保存" saving={saving} onSave={save} onClose={close} />}
    >
      <div className="editor">
        <Field className="w3" label="供货商名称">
          <input
            type="text"
            className="input"
            placeholder="如：江城宏达纸业有限公司"
            value={form.name}
            onChange={(event) => set({ name: event.target.value })}
          />
        </Field>
        <Field className="w3" label="主营类别">
          <SuggestInput
            label="主营类别"
            value={form.category}
            onChange={(category) => set({ category })}
            suggest={() => PURCHASE_CATEGORIES.map((name) => ({ name }))}
            shape={{ width: 220 }}
          />
        </Field>
        <Field className="w3" label="联系人">
          <input
            type="text"
            className="input"
            value={form.contact}
            onChange={(event) => set({ contact: event.target.value })}
          />
        </Field>
        <Field className="w3" label="联系电话">
          <input
            type="tel"
            className="input num"
            value={form.phone}
            onChange={(event) => set({ phone: event.target.value })}
          />
        </Field>
        <Field className="whole" label="地址">
          <input
            type="text"
            className="input"
            value={form.address}
            onChange={(event) => set({ address: event.target.value })}
          />
        </Field>
        <Field className="whole" label="备注">
          <textarea
            className="input"
            rows={2}
            value={form.remark}
            onChange={(event) => set({ remark: event.target.value })}
          />
        </Field>
      </div>
    </Modal>
  );
}
