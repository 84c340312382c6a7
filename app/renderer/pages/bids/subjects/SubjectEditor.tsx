import { useState } from "react";
import { isSoundDay, nowDateTime, wrongDayText } from "../../../core/basics/dates";
import { trimmed } from "../../../core/basics/texts";
import { bidSubjectMissingFields, certKindLabel, maskBankAccount, maskIdNo } from "../../../core/bids/bidSubjects";
import type { BidSubject } from "../../../core/records/bids";
import { SaveDialog } from "../../../parts/SaveDialog";
import { type RecordEditor, useRecordSaving } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";
import { Notice } from "../../../ui/Notice";
import { TextField } from "../../../ui/TextField";
import { Certificates } from "./Certificates";
import { nameOf } from "./subjectList";
import type { CertificatePictures } from "./useCertificatePictures";

interface SubjectEditorProps {
  editor: RecordEditor<BidSubject>;
  pictures: CertificatePictures;
}

/** A company's letterhead with its certificates. */
export function SubjectEditor({ editor, pictures }: SubjectEditorProps) {
  const { isOwner, saveBidSubject } = useApp();
  const { form, stored, set, change } = editor;
  const { saving, saveRecord } = useRecordSaving(editor);
  const [opened] = useState(form);
  const name = nameOf(form);
  const missing = bidSubjectMissingFields(form);
  const isImporting = form.certs.some(({ id }) => pictures.importing.includes(id));

  const save = async () => {
    if (!name) return saving.refuse("请至少填写主体简称或营业执照全称");
    const undated = form.certs.find(({ validTo }) => trimmed(validTo) && !isSoundDay(validTo));
    if (undated) return saving.refuse(wrongDayText(`${certKindLabel(undated.kind)}有效期`));
    const subject: BidSubject = {
      ...form,
      creditCode: form.creditCode.toUpperCase(),
      createdAt: form.createdAt || nowDateTime(),
      // A permit that was read may have put its account into a form that shows it only to the owner.
      ...(!isOwner && { legalIdNo: stored?.legalIdNo ?? "", bankAccount: stored?.bankAccount ?? "" }),
    };
    await saveRecord(() => saveBidSubject(subject, stored), `主体「${name}」已保存`);
  };

  return (
    <SaveDialog
      size="wide"
      title={name ? `编辑主体：${name}` : "新增投标主体"}
      saveText="保存主体"
      saving={saving}
      isBlocked={isImporting}
      blockReason="证照图片还在处理，请稍等"
      onSave={save}
      hasWork={form.certs !== opened.certs}
      onClose={editor.close}
    >
      <div className="editor bid-subject">
        <CompanyFields form={form} set={set} />
        <div className="checks whole">
          <label className="check">
            <input
              type="checkbox"
              checked={form.isDefault}
              onChange={({ target }) => set({ isDefault: target.checked })}
            />
            新建报价包时默认勾选
          </label>
          <label className="check">
            <input type="checkbox" checked={form.active} onChange={({ target }) => set({ active: target.checked })} />
            启用（停用后不出现在新建报价包的勾选列表）
          </label>
        </div>
        <hr />
        <Certificates form={form} stored={stored} change={change} pictures={pictures} />
        {missing.length > 0 && (
          <div className="whole missing">
            <Notice tone="warn" title={`还差 ${missing.length} 项（不影响保存）`}>
              <ul>
                {missing.map((label) => (
                  <li key={label}>{label}</li>
                ))}
              </ul>
            </Notice>
          </div>
        )}
      </div>
    </SaveDialog>
  );
}

type TextName = {
  [Name in keyof BidSubject]-?: BidSubject[Name] extends string ? Name : never;
}[keyof BidSubject];

interface CompanyField {
  field: TextName;
  label: string;
  maxLength: number;
  placeholder?: string;
  className?: string;
  /** Only the owner sees and changes the whole number. */
  secret?: { mask: (number: string) => string; ownerHint: string; staffHint: string };
}

const COMPANY_FIELDS: readonly CompanyField[] = [
  { field: "name", label: "主体简称", maxLength: 40, placeholder: "如：蓝天图文", className: "w3" },
  {
    field: "legalName",
    label: "营业执照全称",
    maxLength: 60,
    placeholder: "如：江城蓝天图文制作有限公司",
    className: "w3",
  },
  {
    field: "creditCode",
    label: "统一社会信用代码",
    maxLength: 20,
    placeholder: "18 位，如 91350100M000100Y43",
    className: "capitals",
  },
  { field: "legalPerson", label: "法定代表人", maxLength: 20, className: "w1" },
  {
    field: "legalIdNo",
    label: "法人身份证号",
    maxLength: 18,
    className: "w3",
    secret: {
      mask: maskIdNo,
      ownerHint: "仅用于比价材料，列表里只显示后 4 位",
      staffHint: "员工账号只能看到后 4 位，需要修改请让店长操作",
    },
  },
  { field: "phone", label: "联系电话", maxLength: 30 },
  { field: "contact", label: "联系人", maxLength: 20 },
  { field: "contactPhone", label: "联系人电话", maxLength: 30 },
  { field: "address", label: "注册地址", maxLength: 120, className: "whole" },
  { field: "bankName", label: "开户银行", maxLength: 60, placeholder: "如：江城农商银行" },
  {
    field: "bankBranch",
    label: "开户支行",
    maxLength: 80,
    placeholder: "如：江城农商银行城东支行",
    className: "w4",
  },
  {
    field: "bankAccount",
    label: "银行账号",
    maxLength: 40,
    className: "w3",
    secret: {
      mask: maskBankAccount,
      ownerHint: "合同与报价单需要；列表只显示后 4 位",
      staffHint: "员工账号只能看到后 4 位",
    },
  },
  { field: "remark", label: "备注", maxLength: 200, className: "w3" },
];

function CompanyFields({ form, set }: Pick<RecordEditor<BidSubject>, "form" | "set">) {
  const { isOwner } = useApp();
  return COMPANY_FIELDS.map(({ field, secret, ...box }) => (
    <TextField
      key={field}
      {...box}
      hint={secret && (isOwner ? secret.ownerHint : secret.staffHint)}
      readOnly={secret && !isOwner}
      value={secret && !isOwner ? secret.mask(form[field]) : form[field]}
      onChange={(text) => set({ [field]: text })}
    />
  ));
}
