/*
 * Collects the project, the purchaser, the dates and the bidding firms, and saves them as a new
 * package. The form is one draft package in state, into which each field merges its own part. On
 * saving, the draft is reduced to the firms still on offer, checked, given its slots and stored.
 * The caller receives the package only if the save returned one.
 */
import { useState } from "react";
import { nowDateTime } from "../../../core/basics/dates";
import { bidSubjectLabel, slotLetter } from "../../../core/bids/bidSubjects";
import type { BidPackage } from "../../../core/records/bids";
import { CustomerChoice } from "../../../parts/CustomerChoice";
import { SaveDialog } from "../../../parts/SaveDialog";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { Card } from "../../../ui/Card";
import { DateField } from "../../../ui/DateField";
import { Field } from "../../../ui/Field";
import { Tag } from "../../../ui/Tag";
import { TextField } from "../../../ui/TextField";
import { findWrongDay, MAX_SLOTS, newBidPackage, withSlots } from "./packageList";

/**
 * Used twice, for the field around the choice and for the choice itself, so that both carry the
 * same words.
 */
const CUSTOMER_LABEL = "关联客户档案（可选，选中后带出采购人）";

interface NewPackageDialogProps {
  /**
   * Gets the record that the save returned, not the draft of the form.
   */
  onCreated: (pkg: BidPackage) => void;
  onClose: () => void;
}

/** For whom the offers are, and which firms make them. */
export function NewPackageDialog({ onCreated, onClose }: NewPackageDialogProps) {
  const { bidPackages, bidSubjects, customers, latest, saveBidPackage, toast } = useApp();
  const saving = useSaving();
  // The initialiser runs only at the first render, so the draft keeps one id through repeated
  // attempts to save. The lookup by id on saving relies on that.
  const [form, setForm] = useState(() => newBidPackage(bidPackages.length, bidSubjects));
  const set = (fields: Partial<BidPackage>) => setForm((current) => ({ ...current, ...fields }));
  const offered = bidSubjects.filter(({ active }) => active);
  // One that is gone meanwhile would take a place, and nobody could untick it.
  const subjectIds = form.subjectIds.filter((id) => offered.some((subject) => subject.id === id));

  // The order of ticking decides the letters. With a, b and c ticked, unticking a moves b to A and
  // c to B; ticking a again puts it last, as C.
  const toggleSubject = (id: string) => {
    // Both branches start from the filtered ids, so a firm no longer on offer also leaves the
    // draft with the next tick.
    if (subjectIds.includes(id)) set({ subjectIds: subjectIds.filter((other) => other !== id) });
    else if (subjectIds.length < MAX_SLOTS) set({ subjectIds: [...subjectIds, id] });
    else toast("三家已经选满，先取消一家再选", "error");
  };
  const linkCustomer = (customerId: string) => {
    // Choosing a customer overwrites the purchaser's name. Where no customer is found, as after
    // unlinking, the name stays as it was typed.
    const customer = customers.find(({ id }) => id === customerId);
    set({ customerId, ...(customer && { purchaserName: customer.name }) });
  };

  const create = async () => {
    // The check and the save must see the same firms as the user does, so the filtered ids replace
    // those of the draft.
    const chosen = { ...form, subjectIds };
    const mistake = findMistake(chosen);
    if (mistake) return saving.refuse(mistake);
    const pkg = { ...withSlots(chosen, bidSubjects), createdAt: nowDateTime() };
    // Stays undefined when the save fails, and then the caller is not told of a new package.
    let created: BidPackage | undefined;
    await saving.save(async () => {
      // An earlier try may have arrived without an answer, and something may have been corrected since.
      created = await saveBidPackage(pkg, latest("bid_packages", pkg.id) ?? null);
    });
    if (created) onCreated(created);
  };

  return (
    <SaveDialog
      title="新建三方报价"
      size="wide"
      saving={saving}
      saveText="创建并录入明细"
      onSave={create}
      onClose={onClose}
    >
      <div className="editor">
        <TextField
          className="w3"
          label="项目名称"
          maxLength={60}
          placeholder="如：消防疏散图印制（政府采购）"
          value={form.projectName}
          onChange={(projectName) => set({ projectName })}
        />
        <TextField
          className="w3"
          label="采购人 / 甲方"
          maxLength={60}
          placeholder="如：启明市第一中学"
          value={form.purchaserName}
          onChange={(purchaserName) => set({ purchaserName })}
        />
        <Field className="w3" label={CUSTOMER_LABEL}>
          <CustomerChoice label={CUSTOMER_LABEL} none="不关联" chosen={form.customerId} onChange={linkCustomer} />
        </Field>
        <TextField
          className="w3"
          label="项目编号 / 采购计划备案号（可选）"
          maxLength={60}
          value={form.projectNo}
          onChange={(projectNo) => set({ projectNo })}
        />
        <DateField className="w3" label="报价日期" value={form.bidDate} onChange={(bidDate) => set({ bidDate })} />
        <DateField
          optional
          className="w3"
          label="报价有效期止（可选）"
          value={form.deadline}
          onChange={(deadline) => set({ deadline })}
        />
        <Card
          title="选三家主体（按勾选顺序为 A / B / C）"
          className="whole"
          actions={
            <small>
              已选 {subjectIds.length}/{MAX_SLOTS}
            </small>
          }
        >
          <ul className="bid-firms">
            {offered.map((subject) => {
              // Counted from 0, and -1 for a firm that is not ticked; 0 gives the letter A.
              const place = subjectIds.indexOf(subject.id);
              return (
                <li key={subject.id}>
                  <label className="check">
                    <input type="checkbox" checked={place >= 0} onChange={() => toggleSubject(subject.id)} />
                    {place >= 0 && <Tag tone="ok">{slotLetter(place)}</Tag>}
                    {bidSubjectLabel(subject)}
                  </label>
                </li>
              );
            })}
          </ul>
        </Card>
        <TextField
          className="whole"
          label="备注（可选）"
          maxLength={200}
          value={form.note}
          onChange={(note) => set({ note })}
        />
      </div>
    </SaveDialog>
  );
}

/**
 * Names only the first mistake, in the order name, firms, dates. An empty purchaser passes here;
 * the checks before export merely warn of it.
 */
function findMistake({ projectName, subjectIds, bidDate, deadline }: BidPackage): string | undefined {
  if (!projectName.trim()) return "请填写项目名称（这份比价是给哪个项目用的）";
  if (subjectIds.length === 0) return "请至少勾选一家主体";
  return findWrongDay({ bidDate, deadline });
}
