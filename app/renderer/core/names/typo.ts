/** Usual mistypes of print-shop words, put right one after the other. */
export const TYPO_RULES: readonly (readonly [written: RegExp, meant: string])[] = [
  [/骑[马碼码][钉訂订]/g, "骑马订"],
  [/[复腹覆][膜漠莫摸]|複膜/g, "覆膜"],
  [/压克力|亚克历|亚克立|压克历/g, "亚克力"],
  [/雪[浮佛弗]板/g, "雪弗板"],
  [/喷[会汇恢]/g, "喷绘"],
  [/多少前(?!天|年|个月)/g, "多少钱"],
  [/(?<=还)前(?=多少|着|我|$)/g, "欠"],
  [/(?<![不差])多小(?!的|一?[点些])/g, "多少"],
  // 李姐签多少了; but 签多少份
  [/[签歉](?=(?:[我咱]们?|店里|着)?(?:多少|几[千百万])(?![张份个本]))/g, "欠"],
  [/冲(?=值)/g, "充"],
  [/[进紧]旗(?![帜子杆])|锦[棋期其骑]/g, "锦旗"],
  [/支付[报保包堡]/g, "支付宝"],
  [/(?<=[欠尾货余])宽(?![度带])/g, "款"],
  [/客[护沪](?!士)/g, "客户"],
  [/(?<=优惠|代金|抵用|入场)卷/g, "券"],
  // 90成60
  [/(?<=\d{2})成(?=\d{2})/g, "乘"],
  [/[材采菜]色(?=[打印复]|$)/g, "彩色"],
  [/彩[应因银](?!子)/g, "彩印"],
  [/写[贞珍帧]/g, "写真"],
  [/装[定钉]/g, "装订"],
  [/(?<!吃)过[朔塑素]|(?<!超)过速(?!度)/g, "过塑"],
  [/(?<=晒)[兰篮]图|[兰篮]图(?=a\d)/gi, "蓝图"],
  [/铜板纸/g, "铜版纸"],
  [/烫今/g, "烫金"],
  [/模砌/g, "模切"],
  [/[表裱俵]板/g, "裱板"],
  [/明片/g, "名片"],
  [/(?<=[条横锦])副/g, "幅"],
  // 在来两个; but 现在来三个人
  [/(?<![现正还实都人])在(?=[来加][\d一二两三四五六七八九十俩])/g, "再"],
  [/画侧/g, "画册"],
  [/索线/g, "锁线"],
  [/胶庄/g, "胶装"],
  [/裁砌/g, "裁切"],
  [/门投/g, "门头"],
  [/灯相/g, "灯箱"],
  [/发光子/g, "发光字"],
  [/展驾/g, "展架"],
  [/易拉包/g, "易拉宝"],
  [/(?<=[\d一二三四五六七八九十]月)分(?![之红])/g, "份"],
  [/(?<!蚊)帐(?![篷号])/g, "账"],
  [/([水电])废(?!品)/g, "$1费"],
  [/水[店点]费/g, "水电费"],
  [/快[弟第替]/g, "快递"],
  [/做废|作费/g, "作废"],
  [/kt\s*[版坂]/gi, "KT板"],
];

export const fixTypos = (text: string) =>
  TYPO_RULES.reduce((fixed, [written, meant]) => fixed.replace(written, meant), text);

/** How many single characters must be inserted, deleted or replaced to turn one text into the other. */
export function editDistance(a: string, b: string): number {
  // row[j] is the distance between the part of `a` read so far and the first j characters of `b`.
  const row = Array.from({ length: b.length + 1 }, (_, index) => index);
  let distance = b.length;
  for (let i = 1; i <= a.length; i++) {
    let diagonal = i - 1;
    distance = i;
    row[0] = i;
    for (let j = 1; j <= b.length; j++) {
      const above = row[j] ?? 0;
      const replaced = diagonal + (a[i - 1] === b[j - 1] ? 0 : 1);
      distance = Math.min(replaced, above + 1, distance + 1);
      diagonal = above;
      row[j] = distance;
    }
  }
  return distance;
}

/** In shorter names one other character makes another name. */
const SHORTEST_NAME = 3;
const normalizeName = (name: string) => fixTypos(name).toLowerCase().replace(/\s/g, "");

/** The candidates nearest to the text, unchanged and in their order; none when all are further than `maxDistance`. */
export function closestMatches(text: string, candidates: readonly string[], maxDistance = 1): string[] {
  const wanted = normalizeName(text);
  if (wanted.length < SHORTEST_NAME) return [];
  let nearest = maxDistance;
  let matches: string[] = [];
  for (const candidate of candidates) {
    const name = normalizeName(candidate);
    if (name.length < SHORTEST_NAME || Math.abs(name.length - wanted.length) > maxDistance) continue;
    const distance = editDistance(wanted, name);
    if (distance > nearest) continue;
    if (distance < nearest) matches = [];
    nearest = distance;
    if (!matches.includes(candidate)) matches.push(candidate);
  }
  return matches;
}

const withoutFigures = (name: string) => normalizeName(name).replace(/[\d一二三四五六七八九十]/g, "");

/** Whether one name has the letters of the other in their order, like 市一小 those of 市第一小学, or differs by one. */
export function mayBeOneName(a: string, b: string): boolean {
  // 三年1班 is not 三年2班.
  if (withoutFigures(a) === withoutFigures(b)) return normalizeName(a) === normalizeName(b);
  const [short = "", long = ""] = [a, b].map(normalizeName).sort((one, other) => one.length - other.length);
  if (short.length < 2) return short === long;
  let at = 0;
  for (const letter of long) if (letter === short[at]) at++;
  return at === short.length || closestMatches(a, [b]).length > 0;
}
