import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Card } from "../../../ui/Card";
import { Field } from "../../../ui/Field";
import { type ShopForm, type ShopTexts, typedPrefix } from "./useShopForm";

interface TextField {
  field: keyof ShopTexts;
  label: string;
  hint?: string;
  placeholder?: string;
  type?: "email";
}

const FIELDS: readonly TextField[] = [
  { field: "storeName", label: "店铺名称", hint: "留空则界面左上角与单据上都不显示店名" },
  { field: "branchName", label: "门店名称" },
  { field: "receiptTitle", label: "单据标题", placeholder: "工作单" },
  { field: "orderPrefix", label: "单号前缀", hint: "1~4 位大写字母，如 GD，单号形如 GD2609220001" },
  { field: "address", label: "门店地址" },
  { field: "phone", label: "联系电话" },
  { field: "email", label: "邮箱", type: "email" },
  { field: "wechat", label: "微信号 / 手机" },
  { field: "qq", label: "QQ" },
];

/** What the shop's papers say about it. */
export function ShopCard({ form }: { form: ShopForm }) {
  const { canWrite, writeBlockReason } = useApp();
  const { texts, isDirty, isReplaced, isSaving, edit, revert, submit } = form;
  const bind = (field: keyof ShopTexts) => ({
    className: "input",
    value: texts[field],
    onChange: ({ target }: { target: { value: string } }) =>
      edit({ [field]: field.endsWith("Prefix") ? typedPrefix(target.value) : target.value }),
  });
  return (
    <Card icon="store" title="店铺与单据信息" note="将显示在单据预览与导出的 PDF 上">
      <div className="work">
        {/* What is typed while the texts are on their way would be lost with the answer. */}
        <fieldset className="editor" disabled={isSaving}>
          {FIELDS.map(({ field, label, hint, ...box }) => (
            <Field key={field} label={label} hint={hint}>
              <input {...box} {...bind(field)} />
            </Field>
          ))}
          <Field label="单据底部说明" className="whole">
            <input {...bind("receiptFooter")} />
          </Field>
          <hr />
          <Field label="报价单号前缀" hint="1~4 位大写字母，如 BJ，形如 BJ2609230001">
            <input {...bind("quotePrefix")} />
          </Field>
          <Field label="报价单默认条款" hint="新建报价单时自动填入，可在每张报价单里单独修改" className="w4">
            <textarea rows={4} {...bind("quoteTerms")} />
          </Field>
        </fieldset>
        <footer className="save-bar">
          {isDirty && <span className="warn">有未保存的修改</span>}
          {isReplaced && <span className="warn">店铺信息刚在另一台设备上改过，这里没保存的修改已换成最新内容</span>}
          <Button disabled={!isDirty || isSaving} onClick={revert}>
            还原
          </Button>
          <Button
            kind="primary"
            icon="save"
            disabled={!canWrite || isSaving}
            title={writeBlockReason || undefined}
            onClick={submit}
          >
            保存店铺信息
          </Button>
        </footer>
      </div>
    </Card>
  );
}
