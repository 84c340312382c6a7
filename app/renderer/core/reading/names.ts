import { foldName } from "../basics/texts";
import { pinyinInitials } from "../names/searchText";
import { soundOf } from "../names/sounds";
import { PRODUCT_CATEGORIES } from "../vocabulary";
import type { NameKind, Recogniser } from "./pieces";
import { plainText } from "./plainText";
import { isPartOfWord } from "./words";

// Whom the shop knows, as people say it: the beginning of a long name, or one that is mistyped.

/** 蓝图 and 广告 are what such shops make, also where a customer is called 蓝图广告. */
const TRADE_WORDS = [...PRODUCT_CATEGORIES, ..."装饰 展览 标识 标书 相纸 广告 图文 印刷 彩印".split(" ")];

/** Whether the text is part of the language of the trade, so that nobody can be meant by it. */
export const isCommonWord = (text: string, categories: readonly string[] = []) =>
  isPartOfWord(text.toLowerCase()) || [...TRADE_WORDS, ...categories].some((word) => word.includes(text));

/** Of an account or a colleague nobody says the beginning only. */
const SAID_IN_PART: readonly NameKind[] = ["customer", "supplier"];
/** 王建军 is no 王建国. */
const SHORTEST_IN_PART = 4;
/** With another character a shorter name is somebody else's. */
const SHORTEST_MISTYPED = 4;

/** Whom to ask for at a customer's or a supplier's; or what somebody was called before. */
export interface Contact {
  name: string;
  kind: "customer" | "supplier" | "colleague";
  /** Whom the name stands for. */
  of: string;
}

/** 张伟峰 is no 张伟, 陈老师傅 no 陈老师 and 何姐夫 no 何姐. */
const GOES_ON =
  /^[^老小阿][^姐哥总工叔姨嫂爷师家][峰强杰辉鹏飞斌波凯宇浩磊勇艳娟涛霞芳敏静丽玲娜婷倩莉萍梅兰燕龙军伟俊豪昊洋晨欣怡佳琪轩瑞宁毅]$|老师傅$|姐夫$/;
export const isLonger = (text: string, at: number, name: string) => GOES_ON.test(text.slice(at, at + name.length + 1));

/** 二小的李主任 is not the one of 第一中学. */
const AT_PLACE = /(?:([一二三四五六七八九十][中小])学?|([^学门们我你他她这那本][店馆厂院校园局所]|网吧|超市))的?$/;
function isOfOther(before: string, { of }: Contact): boolean {
  const [, school, place = school] = AT_PLACE.exec(before) ?? [];
  let from = 0;
  return [...(place ?? "")].some((character) => {
    from = of.indexOf(character, from) + 1;
    return from === 0;
  });
}

const KIND =
  /^(?:(?:[书花酒药饭茶]|文具|水果|便利|服装|理发|奶茶|宠物|眼镜|蛋糕|家具)店|美容院|美[甲发]|药房|超市|宾馆|酒楼|面馆|餐厅|火锅|烧烤|[小中大]学|幼儿园|医院|诊所|银行|物业|社区|律所|设计院|装饰|建材|五金|印务|花艺|[路街巷桥村](?:[口头边上东西南北]|$))/;
/** 海棠书店 and 海棠路口 are not the 海棠印务 whose name begins alike: their order and their money would be the other one's. */
function isOtherShop(behind: string, name: string): boolean {
  const [kind] = KIND.exec(behind) ?? [];
  return kind !== undefined && !name.includes(kind);
}

/** How much of the name stands at this place, from its first character on. */
function sameFrom(text: string, at: number, name: string): number {
  let length = 0;
  while (length < name.length && name[length] === text[at + length]) length++;
  return length;
}

/** 兰天设计院 for 蓝天设计院: one other character, of the same initial. More of them sound alike: 起名小学 for 启明小学. */
export function isMistyped(words: string, name: string, shortest = SHORTEST_MISTYPED): boolean {
  if (name.length < shortest || words.length < name.length) return false;
  let others = 0;
  for (let place = 0; place < name.length; place++) others += Number(words[place] !== name[place]);
  if (others === 1) return pinyinInitials(words) === pinyinInitials(name);
  return others > 1 && others * 2 <= name.length && soundOf(words) !== "" && soundOf(words) === soundOf(name);
}

/** 水电 is booked as 水电费, 工资 as 员工工资, and 快递费 as 运费快递. */
function partsOf(category: string): string[] {
  const parts: string[] = [];
  for (let from = 0; from < category.length - 1; from++) {
    for (let to = from + 2; to <= category.length; to++) parts.push(category.slice(from, to));
  }
  return parts
    .filter((part) => !/支出|费用|其他|^(?:业务|员工|设备|办公)$/.test(part))
    .flatMap((part) => (part.endsWith("费") ? part : [part, `${part}费`]));
}

const LONGEST_PERSON = 3;
/** 王建国叔叔 and 王芳姐 are called so, and nobody else. */
const TITLE = /^(?:[姐哥叔姨](?![夫姐哥叔姨])|叔叔|阿姨|[姐哥]{2}|大[叔哥姐妈爷]|先生|女士|师傅)/;
const titleBehind = (name: string, behind: string) =>
  name.length <= LONGEST_PERSON ? (TITLE.exec(behind)?.[0].length ?? 0) : 0;

/** 恒丰那边，纸的钱 is that of 恒丰纸业, and of no 恒丰耗材; but 恒丰那两家，卖纸的和卖配件的 are both. */
function bySoldGoods(names: ReadonlySet<string>, text: string): readonly string[] {
  const goods = ["纸", "墨"].filter((each) => text.includes(each));
  const [only, other] = [...names].filter((name) => goods.some((each) => name.includes(each)));
  return only && !other && !/[两俩几]家/.test(text) ? [only] : [...names];
}

/** Finds names at most length: a whole one before the beginning of another, and all that begin alike. */
export function namesOf(names: readonly string[], kind: NameKind): Recogniser {
  // 张三（城东） is said without its brackets, too.
  const known = names
    .map((name) => name.trim())
    .flatMap((name) => {
      const plain = plainText(name);
      // 老板拿私账付的 means 老板私账.
      const ending = kind === "account" ? (/(?<=.)[公私][账卡]$/.exec(plain) ?? []) : [];
      const said = kind === "category" ? partsOf(plain) : [plain, foldName(plain), ...ending];
      return [...new Set(said)].filter(({ length }) => length > 1).map((words) => ({ name, words }));
    });
  return (text, at) => {
    let [length, isWhole] = [1, false];
    let meant = new Set<string>();
    for (const { name, words } of known) {
      let same = sameFrom(text, at, words);
      const isAll = same === words.length || isMistyped(text.slice(at, at + words.length), words);
      if (isAll && isLonger(text, at, words)) continue;
      if (isAll) same = words.length;
      else if (
        same < 2 ||
        words.length < SHORTEST_IN_PART ||
        !SAID_IN_PART.includes(kind) ||
        isOtherShop(text.slice(at + same), words) ||
        isCommonWord(text.slice(at, at + same))
      )
        continue;
      if (same < length || (same === length && isWhole && !isAll)) continue;
      if (same > length || (isAll && !isWhole)) meant = new Set();
      [length, isWhole] = [same, isAll];
      meant.add(name);
    }
    if (meant.size === 0) return undefined;
    const [only = "", other] = kind === "supplier" ? bySoldGoods(meant, text) : meant;
    const isPerson = isWhole && !other && (kind === "customer" || kind === "colleague");
    return {
      length: length + (isPerson ? titleBehind(only, text.slice(at + length, at + length + 3)) : 0),
      meaning: {
        kind,
        name: isWhole && !other ? only : text.slice(at, at + length),
        meant: other ? [...meant] : [only],
      },
    };
  };
}

/** 卖纸的赵经理 and 开面馆的李姐 are told by their trade as well: none of that is sold or made here. */
const TRADE = /[卖供送开][^\s\d,，。的了给]{1,4}的/y;

/** 何姐 stands for the customer whose contact she is, and for no supplier who has another one. */
export function contactsOf(contacts: readonly Contact[]): Recogniser {
  const known = contacts.filter(({ name }) => name.length > 1);
  const byName = contactsAt(known);
  return (text, at) => {
    TRADE.lastIndex = at;
    const { length = 0 } = TRADE.exec(text)?.[0] ?? "";
    const found = byName(text, at + length);
    const isTheirs = found?.meaning.kind === (text.startsWith("开", at) ? "customer" : "supplier");
    if (length === 0 || !found) return found;
    return isTheirs ? { ...found, length: length + found.length } : undefined;
  };
}

const contactsAt =
  (known: readonly Contact[]): Recogniser =>
  (text, at) => {
    const isMeant = (contact: Contact) =>
      text.startsWith(contact.name, at) &&
      !isLonger(text, at, contact.name) &&
      !isOtherShop(text.slice(at + contact.name.length), contact.of) &&
      !isOfOther(text.slice(0, at), contact);
    const found = known.filter(isMeant);
    const length = Math.max(0, ...found.map(({ name }) => name.length));
    const longest = found.filter(({ name }) => name.length === length);
    const kind = longest[0]?.kind;
    const meant = [...new Set(longest.filter((each) => each.kind === kind).map((each) => each.of))];
    const [only = "", other] = meant;
    if (!kind) return undefined;
    return { length, meaning: { kind, name: other ? text.slice(at, at + length) : only, meant } };
  };
