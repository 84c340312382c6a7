// The other program runs unit, department and person together in one name: 滨江大学-财务处-王小明（电话…）. What the
// pieces of such a name mean.

/** A bracketed part with one of these is a note to the staff, no part of the name. */
const NOTE_WORDS = /记账|电话|手机|签字|视频|现金|本人|个人|不能|必须|需要|预存|会员|备注|联系/;

const TITLES = /老师|师傅|主任|经理|部长|处长|科长|书记/g;

/** A person's name holds none of these. */
const ORGANISATION = /[馆楼站院所室部科队局委厂店公司集团中心协会]|个人|客户|单位/;

/** What a department may end in; of two that fit, the earlier counts. */
const UNIT_WORDS = /学工办|办公室|研究所|实验室|学院|学系|中心|公司|集团|大队|医院|学校|大学|系|部|处|科|室|队|局|委/g;

/** Groups that say how a customer pays, not which unit it belongs to. */
export const GENERIC_ARCHIVE_GROUPS: readonly string[] = [
  "普通",
  "协议",
  "预存",
  "预存（银卡）",
  "预存（会员卡）",
  "会员",
  "VIP",
  "月结",
  "现结",
  "散客",
  "零售",
  "其他",
];

export const normalize = (text = "") => text.replace(/[\u3000\t]/g, " ").trim();

const isNothing = (text: string) => ["", "-", "—"].includes(text);

/** The name without notes in brackets and without the phone number at its end. */
export const cleanArchiveName = (name: string): string =>
  normalize(name)
    .replace(/（[^）]*）|\([^)]*\)/g, (part) => (NOTE_WORDS.test(part) ? "" : part))
    .replace(/\+?\d[\d\s/-]{6,}(转\d+)?$/, "")
    .trim();

/** The name without title and brackets. */
export const archivePersonName = (text: string): string =>
  normalize(text)
    .replace(/（[^）]*）|\([^)]*\)/g, "")
    .replace(TITLES, "")
    .replace(/\s/g, "");

function cleanArchivePhone(phone?: string): string {
  const text = normalize(phone).replace(/\s/g, "");
  return isNothing(text) ? "" : text;
}

/** The line's phone; where it has none, the number that somebody wrote into the name. */
export const archivePhoneOf = ({ name, phone }: { name: string; phone?: string }): string =>
  cleanArchivePhone(phone) || cleanArchivePhone(name.match(/\+?\d[\d\s/-]{5,}\d(转\d+)?/)?.[0]);

/** The parts of a name between dashes or wide gaps. */
export const archiveSegments = (text: string): string[] =>
  text
    .split(/\s*[-—–]\s*|\s{2,}/)
    .map((part) => normalize(part).replace(/\s+/g, " "))
    .filter((part) => part !== "");

export const firstArchiveSegment = (name: string): string => archiveSegments(cleanArchiveName(name))[0] ?? "";

/** Equal for names that differ only in case, blanks and punctuation. */
export const archiveNameKey = (name: string): string =>
  normalize(name)
    .toLowerCase()
    .replace(/[\s\-—–()（）【】[\],，.。:：;；/\\]/g, "");

export function isPersonName(text: string): boolean {
  const name = archivePersonName(text);
  return /^\p{Script=Han}{2,5}$/u.test(name) && !ORGANISATION.test(name);
}

/** Department and person of a text like 财务处王小明. */
export function splitDeptPerson(text: string): { department: string; person: string } | undefined {
  const word = [...text.matchAll(UNIT_WORDS)].at(-1);
  if (!word) return undefined;
  const end = word.index + word[0].length;
  const [department, rest] = [text.slice(0, end).trim(), text.slice(end).trim()];
  return department && rest && isPersonName(rest) ? { department, person: archivePersonName(rest) } : undefined;
}

export function isGenericArchiveGroup(group: string, generic = GENERIC_ARCHIVE_GROUPS): boolean {
  const name = group.trim();
  return name === "" || generic.some((each) => name.startsWith(each));
}

/** The text that occurs most often, the first of several. */
export function mostFrequentText(texts: readonly (string | undefined)[]): string {
  const counts = new Map<string, number>();
  for (const text of texts.map((each = "") => each.trim())) {
    if (!isNothing(text)) counts.set(text, (counts.get(text) ?? 0) + 1);
  }
  let [most, best] = [0, ""];
  for (const [text, count] of counts) if (count > most) [most, best] = [count, text];
  return best;
}
