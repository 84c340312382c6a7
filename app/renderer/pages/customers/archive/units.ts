import { newId } from "../../../core/basics/ids";
import { contactKey, newCustomer } from "../../../core/customers";
import type { Customer, CustomerContact } from "../../../core/records/customer";
import type { ArchiveRecord } from "../../../documents/imports/customerArchive";
import {
  archiveNameKey,
  archivePersonName,
  archivePhoneOf,
  archiveSegments,
  cleanArchiveName,
  firstArchiveSegment,
  isPersonName,
  mostFrequentText,
  splitDeptPerson,
} from "./names";

// One customer for all lines of a unit. Nobody's number gets lost: a person's goes to the contacts, any other into the
// remark.

/** A customer made from lines of the archive. */
export interface ArchiveUnit {
  customer: Customer & { contacts: CustomerContact[] };
  sourceRecords: readonly ArchiveRecord[];
}

/** What one line says about its unit. */
interface ArchiveSplit {
  dept: string;
  contact: string;
  phone: string;
}

const MOST_DEPARTMENTS = 20;

/** The remark with the notes of another one that it lacks. */
export function addNotes(remark: string, notes: string): string {
  const missing = notes.split("；").filter((note) => note.trim() && !remark.includes(note));
  return [remark, ...missing].filter(Boolean).join("；");
}

const furtherContact = (fields: Pick<CustomerContact, "name" | "phone"> & Partial<CustomerContact>) => ({
  id: newId("cp"),
  dept: "",
  duty: "",
  remark: fields.dept ? "" : "归并联系人",
  ...fields,
});

/** Takes over whom the other record was reached by, unless the customer has that person or number already. */
export function keepReachable(
  customer: ArchiveUnit["customer"],
  { contact, phone }: Pick<Customer, "contact" | "phone">,
  dept = "",
): void {
  const isThatOne = (each: Pick<CustomerContact, "name" | "phone">) =>
    (!contact || each.name === contact) && (!phone || each.phone === phone);
  if (isThatOne({ name: customer.contact, phone: customer.phone }) || customer.contacts.some(isThatOne)) return;
  const number = `${dept} ${phone}`.trim();
  if (contact) customer.contacts = [...customer.contacts, furtherContact({ name: contact, phone, dept })];
  else customer.remark = addNotes(customer.remark, `其他电话：${number}`);
}

/** What a group of lines calls its unit: the name that most of them begin with, but rather no person. */
export function pickUnitName(records: readonly ArchiveRecord[], group: string): string {
  const found = new Map<string, { text: string; count: number }>();
  for (const { name } of records) {
    const text = firstArchiveSegment(name);
    if (!text) continue;
    const key = archiveNameKey(text);
    const entry = found.get(key) ?? { text, count: 0 };
    entry.count++;
    found.set(key, entry);
  }
  const names = [...found.values()]
    .sort((a, b) => b.count - a.count || b.text.length - a.text.length)
    .map(({ text }) => text);
  return names.find((text) => text.length >= 3 && !isPersonName(text)) ?? names[0] ?? group;
}

/** `root` is the unit's name when the lines come from a group of their own. */
function splitArchiveRecord(record: ArchiveRecord, unitName: string, root = ""): ArchiveSplit {
  const clean = cleanArchiveName(record.name);
  const [head = clean.replace(/\s+/g, " "), ...further] = archiveSegments(clean);
  let department = root && head.startsWith(root) ? head.slice(root.length).trim() : head;
  let contact = "";
  const last = further.at(-1);
  if (last !== undefined && isPersonName(last)) {
    contact = archivePersonName(last);
    further.pop();
  } else if (last === undefined) {
    const found = splitDeptPerson(department);
    if (found) ({ department, person: contact } = found);
  }
  // A unit's own name is no department of it.
  const isOwnName = archiveNameKey(department) === archiveNameKey(unitName);
  const dept = [isOwnName ? "" : department, further.join(" / ")].filter(Boolean).join(" / ");
  return { dept, contact, phone: archivePhoneOf(record) };
}

export function buildArchiveUnit(
  name: string,
  group: string,
  records: readonly ArchiveRecord[],
  root?: string,
): ArchiveUnit {
  const splits = records.map((record) => splitArchiveRecord(record, name, root));
  const main = splits.find(({ contact }) => contact);
  const phone = main?.phone || (records[0] ? archivePhoneOf(records[0]) : "");

  const contacts = new Map<string, CustomerContact>();
  for (const { contact, phone: own, dept } of splits) {
    if (!contact || (contact === main?.contact && (!own || own === phone))) continue;
    const entry = furtherContact({ name: contact, phone: own, dept });
    if (!contacts.has(contactKey(entry))) contacts.set(contactKey(entry), entry);
  }

  const nameless = splits.filter(({ contact }) => !contact);
  const departments = [...new Set(nameless.map(({ dept }) => dept).filter(Boolean))].slice(0, MOST_DEPARTMENTS);
  const phones = new Set([phone, ...splits.filter(({ contact }) => contact).map((split) => split.phone)]);
  const otherPhones = nameless.filter((split) => split.phone && !phones.has(split.phone));
  const notes = [
    records.length > 1 && `由 ${records.length} 条印特档案归并`,
    departments.length > 0 && `部门：${departments.join(" / ")}`,
    otherPhones.length > 0 &&
      `其他电话：${[...new Set(otherPhones.map((split) => `${split.dept} ${split.phone}`.trim()))].join(" / ")}`,
    records.map(({ remark = "" }) => remark.trim()).find(Boolean),
  ];

  return {
    customer: {
      ...newCustomer(),
      code: records.map(({ code = "" }) => code.trim()).find(Boolean) ?? "",
      name,
      group: group || records[0]?.group?.trim() || "",
      contacts: [...contacts.values()],
      contact: main?.contact ?? "",
      phone,
      address: mostFrequentText(records.map(({ address }) => address)),
      invoiceTitle: name,
      remark: notes.filter(Boolean).join("；"),
      importSource: "印特客户档案归并",
    },
    sourceRecords: records,
  };
}

/** What a unit is within another one: 医学院 for 滨江大学医学院 in 滨江大学. */
const partWithin = (whole: string, { name, contact }: Customer) =>
  name.startsWith(whole)
    ? name
        .slice(whole.length)
        .replace(contact, "")
        .replace(/^[\s（(]+|[\s）)]+$/g, "")
    : "";

/** Puts the other unit into the target, which keeps its name; the other's says where in it its people are. */
export function mergeArchiveUnits(target: ArchiveUnit, other: ArchiveUnit): void {
  const { customer: into } = target;
  const { customer: from } = other;
  target.sourceRecords = [...target.sourceRecords, ...other.sourceRecords];

  const dept = partWithin(into.name, from);
  // Most units bring nobody but their main contact, and the target may have thousands.
  if (from.contacts.length > 0) {
    const known = new Set(into.contacts.map(contactKey));
    const added = from.contacts.filter((contact) => !known.has(contactKey(contact)));
    into.contacts = [...into.contacts, ...added.map((contact) => (contact.dept ? contact : { ...contact, dept }))];
  }
  const before = { contact: into.contact, phone: into.phone };
  if (!into.contact && from.contact) [into.contact, into.phone] = [from.contact, from.phone || into.phone];
  into.phone ||= from.phone;
  keepReachable(into, before);
  keepReachable(into, from, dept);

  into.code ||= from.code;
  into.address ||= from.address;
  into.taxNo ||= from.taxNo;
  into.group ||= from.group;
  into.remark = addNotes(into.remark, from.remark);
}
