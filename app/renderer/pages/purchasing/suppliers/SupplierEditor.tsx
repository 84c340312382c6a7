import { trimmed } from "../../../core/basics/texts";
import type { Supplier } from "../../../core/records/purchasing";
import { PURCHASE_CATEGORIES } from "../../../core/vocabulary";
import { SaveDialog } from "../../../parts/SaveDialog";
import { type RecordEditor, useRecordSaving } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";
import { Field } from "../../../ui/Field";
import { SuggestInput } from "../../../ui/SuggestInput";
import { TextField } from "../../../ui/TextField";

export function SupplierEditor({ editor }: { editor: RecordEditor<Supplier> }) {
  const { suppliers, saveSupplier } = useApp();
  const { form, stored, set } = editor;
  const { saving, saveRecord } = useRecordSaving(editor);

  const save = async () => {
    const name = trimmed(form.name);
    if (name === "") return saving.refuse("请填写供货商名称");
    const hasNamesake = suppliers.some((each) => each.id !== form.id && trimmed(each.name) === name);
    const advice = hasNamesake ? "；还有同名供货商，进货时容易选错，建议改个能区分的名称" : "";
    await saveRecord(() => saveSupplier(form, stored), `供货商「${form.name}」已保存${advice}`);
  };

  return (
    <SaveDialog title={stored ? "编辑供货商" : "新增供货商"} onClose={editor.close} saving={saving} onSave={save}>
      <div className="editor">
        <TextField
          className="w3"
          label="供货商名称"
          placeholder="如：江城宏达纸业有限公司"
          value={form.name}
          onChange={(name) => set({ name })}
        />
        <Field className="w3" label="主营类别">
          <SuggestInput
            label="主营类别"
            value={form.category}
            onChange={(category) => set({ category })}
            suggest={() => PURCHASE_CATEGORIES.map((name) => ({ name }))}
            shape={{ width: 220 }}
          />
        </Field>
        <TextField className="w3" label="联系人" value={form.contact} onChange={(contact) => set({ contact })} />
        <TextField
          className="w3"
          label="联系电话"
          type="tel"
          digits
          value={form.phone}
          onChange={(phone) => set({ phone })}
        />
        <TextField className="whole" label="地址" value={form.address} onChange={(address) => set({ address })} />
        <TextField className="whole" label="备注" rows={2} value={form.remark} onChange={(remark) => set({ remark })} />
      </div>
    </SaveDialog>
  );
}
