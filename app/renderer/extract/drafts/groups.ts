import { isA, type Piece } from "../../core/reading/pieces";
import { isLink } from "./clauses";

// For how many there is the same: groups × members × each. 六桌，每桌十个人，另外十二个工作人员，一人一个 are 72.

export const MEMBERS =
  "人|口|领导|孩子|小孩|娃儿?|学生|小朋友|同学|老师|家长|员工|学员|嘉宾|小伙子?|姑娘|[男女]的?[生孩人]|大[姐哥爷妈叔]|阿姨|师傅|朋友";
export const IS_MEMBER = new RegExp(`^(?:${MEMBERS})$`);

/** 班 for 每个班, and 人 for 人手; 楼 are 层, and 户 are 家. */
const nounOf = (text: string) =>
  text
    .replace(/(?<=..)[每一]人$|^[每一](?:[个位名条支栋](?=.))?|[手均各]$/g, "")
    .replace("楼", "层")
    .replace("户", "家");
/** 小组 are 组. */
const isSame = (one: string, other: string) => other !== "" && (one.includes(other) || other.includes(one));

/** 每桌 before 十个人 tells where these are, and nothing of what is ordered. */
function placeOf(groups: Piece, pieces: readonly Piece[]): Piece | undefined {
  const isSmall = ({ kind, text }: Piece) =>
    /blank|filler|deed/.test(kind) || (kind === "unknown" && text.length === 1);
  const before = pieces.slice(0, pieces.indexOf(groups)).filter((piece) => !isSmall(piece));
  return before.slice(-1).find((piece) => isLink(piece, "per"));
}

/** The sentence without them. */
export const withoutGroups = (pieces: readonly Piece[]): readonly Piece[] => {
  const places = pieces.filter(isA("groups")).map((groups) => placeOf(groups, pieces));
  return pieces.filter((piece) => piece.kind !== "groups" && !places.includes(piece));
};

/** For how many `per` tells the same; 0 where nobody has said it. */
export function groupsFor(per: Piece, pieces: readonly Piece[]): number {
  const count = (noun: string, among: readonly Piece[]): number => {
    const told = among
      .filter(isA("groups"))
      .filter(({ of }) => isSame(nounOf(of), noun) || (noun === "人" && IS_MEMBER.test(of)));
    const others = among.filter((piece) => !told.some((each) => each === piece));
    const values = told.map((groups) => {
      const place = placeOf(groups, pieces);
      // 两个班，一个班32人，一个班28人: each tells of one.
      const isOne = told.some(
        (each) => each !== groups && /^一/.test(place?.text ?? "") && placeOf(each, pieces)?.text === place?.text,
      );
      return groups.value * ((place && !isOne && count(nounOf(place.text), others)) || 1);
    });
    const sum = values.reduce((total, value) => total + value, 0);
    // 40个人，大班18人，小班22人 are 40.
    return values.length > 2 && values.includes(sum / 2) ? sum / 2 : sum;
  };
  // 四个人印名片，三个人一人一盒; 三个班各40本; 两个老师也一人一个
  const close = pieces
    .slice(0, pieces.indexOf(per))
    .filter((piece) => piece.kind !== "filler")
    .at(-1);
  return close?.kind === "groups" ? count(nounOf(close.of), [close]) : count(nounOf(per.text), pieces);
}
