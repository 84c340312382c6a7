import { foldName, trimmed } from "../../../core/basics/texts";
import type { Customer } from "../../../core/records/customer";
import type { Account } from "../../../core/records/money";
import type { Product } from "../../../core/records/product";
import type { Supplier } from "../../../core/records/purchasing";
import { CHANGE } from "./sentenceValues";
import type { WriteEntity } from "./writeTools";

// Which record a sentence means, and what a new one is to be called.

export interface PlanRecords {
  customers: readonly Customer[];
  products: readonly Product[];
  suppliers: readonly Supplier[];
  accounts: readonly Account[];
}

/** A record as far as its name is concerned; older ones may lack texts. */
export interface NamedRecord {
  id: string;
  name: string;
  spec?: string;
  phone?: string;
}

/** The records among which a name is looked for; none for the kinds without names. */
export function recordsOf(entity: WriteEntity, records: PlanRecords): readonly NamedRecord[] {
  const lists: Partial<Record<WriteEntity, readonly NamedRecord[]>> = {
    customer: records.customers,
    product: records.products,
    supplier: records.suppliers,
    account: records.accounts,
  };
  return (lists[entity] ?? []).filter(({ name }) => foldName(trimmed(name)) !== "");
}

/** The record with what tells it from others of the same name. */
export function recordChoiceLabel({ name, spec, phone }: NamedRecord): string {
  const detail = trimmed(spec) || trimmed(phone);
  return detail ? `${name} · ${detail}` : name;
}

const CHOICES = 5;

/** In how many pieces the name holds all of the text: A4黑白 is 黑白打印，A4，单面 in two. None when a part is missing. */
function piecesIn(name: string, text: string): number {
  let [rest, pieces] = [text, 0];
  while (rest) {
    let length = rest.length;
    while (length > 1 && !name.includes(rest.slice(0, length))) length--;
    if (length < 2) return Number.POSITIVE_INFINITY;
    rest = rest.slice(length);
    pieces++;
  }
  return pieces;
}

/** The records that hold the text in the fewest pieces: A4彩色打印 is no black print on coloured paper. */
function findByPieces<Named extends NamedRecord>(records: readonly Named[], text: string): Named[] {
  const found = records.map((record) => ({ record, pieces: piecesIn(foldName(record.name), text) }));
  const fewest = Math.min(...found.map(({ pieces }) => pieces));
  return found.filter(({ pieces }) => pieces === fewest && Number.isFinite(pieces)).map(({ record }) => record);
}

/** The one record that a name means, or those that it may mean. */
export function matchRecordByName<Named extends NamedRecord>(
  records: readonly Named[],
  name: string,
): { hit?: Named; candidates: Named[] } {
  const wanted = foldName(name);
  if (!wanted) return { candidates: [] };
  const settle = (found: Named[]) =>
    found.length === 1 ? { hit: found[0], candidates: [] } : { candidates: found.slice(0, CHOICES) };
  const equal = records.filter((record) => foldName(record.name) === wanted);
  const chosen = records.filter((record) => foldName(recordChoiceLabel(record)) === wanted);
  if (chosen.length === 1) return settle(chosen);
  if (equal.length > 0) return settle(equal);
  const alike = records.filter((record) => {
    const known = foldName(record.name);
    return known.includes(wanted) || wanted.includes(known);
  });
  return settle(alike.length > 0 ? alike : findByPieces(records, wanted));
}

/** No name begins like this. */
const NO_NAME =
  /^(?:单位|档案|信息|资料|列表|管理|价格|售价|成本|电话|手机|联系人|地址|分类|类别|备注|规格|库存|余额|账户|支出|收入|客户|货品|供货商|一个|这个|那个|一下|的|他|她|它)/;

/** Where a field begins that was told without a pause: "王小样电话138…". */
const NEXT_FIELD =
  /(?:联系人|(?:电话|手机|地址|售价|价格|成本|进价|规格|单位|备注|折扣|账期|额度|库存|分类|余额)(?=[是为：:\d])|[一二三四五六七八九\d.]+折)/;

function cleanName(said: string | undefined): string | undefined {
  const [name = ""] = trimmed(said)
    .replace(/^[：:，,。；;、\-—–\s]+/, "")
    .split(NEXT_FIELD);
  const clean = name.replace(/(?:新建|建立|建)个?档案?$|[的了]$/, "").trim();
  return clean && !NO_NAME.test(clean) ? clean : undefined;
}

const QUOTED = /[「『“"']([^「」『』“”"']{1,40})[」』”"']/;
const NAME = String.raw`([^，,。；;、\s]{1,40})`;
const NEW_ONE = `(?:新增|新建|添加|录入|登记|建个?档案?)?(?:一个新的|一个|新的|个)?`;

const NOUNS: Partial<Record<WriteEntity, string>> = {
  customer: "(?:客户|顾客|单位)(?:档案)?",
  product: "(?:货品|产品|商品)(?:档案)?",
  supplier: "(?:供货商|供应商)(?:档案)?",
  account: "(?:资金账户|账户)",
};

/** What a new record is called; nothing for the kinds without names. */
export function extractRecordName(text: string, entity: WriteEntity): string | undefined {
  const noun = NOUNS[entity];
  if (!noun) return undefined;
  const patterns = [
    QUOTED,
    new RegExp(`(?:名字叫|名叫|名为|名称是|叫做|叫)\\s*${NAME}`),
    new RegExp(`${noun}${NEW_ONE}\\s*${NAME}`),
    /给(?!新?客户)([^，,。；;、\s]{2,40}?)(?:新建|建立|建)个?档/,
  ];
  return patterns.map((pattern) => cleanName(text.match(pattern)?.[1])).find(Boolean);
}

const HANDLED = /(?:把|将|给)\s*(?![我他她它这那])([^，,。；;、\s的]{1,40})/;
const OWNED =
  /([^，,。；;、\s]{2,40}?)的(?:价格|售价|成本|电话|手机|地址|折扣|额度|账期|分类|规格|单位|库存|备注|余额|名称)/;

function sharedBeginning(name: string, text: string): string {
  let length = 0;
  while (length < name.length && name[length] === text[length]) length++;
  return name.slice(0, length);
}

/** The record that a sentence wants to change: the longest known name in front of the change, else what stands there. */
export function extractUpdateTarget(
  text: string,
  entity: WriteEntity,
  records: readonly NamedRecord[],
): string | undefined {
  const quoted = cleanName(text.match(QUOTED)?.[1]);
  if (quoted) return quoted;
  const head = foldName(text.split(new RegExp(CHANGE))[0] ?? "");
  const known = records.filter(({ name }) => foldName(name).length > 1 && head.includes(foldName(name)));
  if (known.length > 0) {
    const { name } = known.reduce((a, b) => (foldName(b.name).length > foldName(a.name).length ? b : a));
    const place = head.indexOf(foldName(name));
    // Of 名片和易拉宝 nobody may think that both are changed.
    const rest = head.slice(0, place) + head.slice(place + foldName(name).length);
    if (known.some((other) => rest.includes(foldName(other.name)))) return undefined;
    // 华兴科技 is short for 华兴科技有限公司, and not another way to say 华兴.
    const longest = records.reduce((best, record) => {
      const said = sharedBeginning(foldName(record.name), head.slice(place));
      return said.length > best.length ? said : best;
    }, "");
    return longest.length > foldName(name).length ? longest : name;
  }
  return cleanName(text.match(HANDLED)?.[1]) ?? cleanName(text.match(OWNED)?.[1]) ?? extractRecordName(text, entity);
}

/** The text without the name, whose characters are no values: 同行广告 is no 同行. */
export function withoutName(text: string, name: string): string {
  const characters = [...name.replace(/\s/g, "")].map((char) => char.replace(/[\\^$.*+?()[\]{}|]/g, "\\$&"));
  return characters.length > 0 ? text.replace(new RegExp(characters.join("\\s*")), " ") : text;
}
