import { rolesIn } from "../../../core/reading/learnt/roles";
import { isA, type Piece, textOf } from "../../../core/reading/pieces";

/** 跟老王一起买的 and 给晨光送货打车花了28 name somebody, and pay him nothing. */
const IS_BESIDE = /^(?:一[起块]|[送寄买订叫])/;
/** 买了粉笔送给学校的 */
const IS_GIVEN = /[送捐寄带]给$|[送捐]$/;

/** 房东3800房租 */
const IS_SUM = /(?<=\D)\d{2,}(?![号栋室弄]).*$/;

/** Who else paid or was paid, as the sentence names them; empty for nobody. */
export function findPartner(pieces: readonly Piece[]): string {
  const text = textOf(pieces);
  const all = rolesIn(pieces).filter(
    (part) =>
      part.role === "who" &&
      part.text.trim().length > 1 &&
      !IS_BESIDE.test(text.slice(part.at + part.text.length)) &&
      !IS_GIVEN.test(text.slice(0, part.at)),
  );
  // 修空调280给了王师傅
  const [named] = all.sort((a, b) => b.sure - a.sure);
  if (!named) return "";
  // 给送货的司机转了80, where only 的司机 is heard as a name.
  const isCut = /^[^的]{0,2}的/.test(named.text);
  const [, lead = ""] = (isCut && /(?:^|[给付找请让,])([^给付找请让,\s\d]{1,4})$/.exec(text.slice(0, named.at))) || [];
  // 老周维修的修理费
  const ofCost = named.text.lastIndexOf("的");
  const isCost = ofCost > 0 && /^的[^,，。\d的]{0,5}[费款钱租]/.test(text.slice(named.at + ofCost));
  const name = isCost ? named.text.slice(0, ofCost) : named.text;
  // 恒丰纸业多收的退过来了: one character more begins another word.
  const known = pieces.find((piece) => isA("customer", "supplier")(piece) && piece.text === name.slice(0, -1));
  return (lead + (known?.text ?? name.replace(IS_SUM, ""))).trim().toUpperCase();
}
