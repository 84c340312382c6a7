import { isA, type Piece, textOf } from "../../core/reading/pieces";
import { readSentence, type Sentence, type ShopWords } from "../../core/reading/readSentence";
import { isAbout } from "./query/besideWords";
import { asksWhether, isAsking } from "./query/parseQuestion";
import { readQuestion } from "./query/question";
import { type Figure, questionPieces } from "./query/questionPieces";
import { type Asked, askedWords } from "./query/questionWords.data";
import { SHAPE_WORDS } from "./query/shape";

// A message may hold more than a question: who wants to know and why, or a second question. Its clauses tell which is which.

export interface Clause {
  text: string;
  /**
   * "joins" says more exactly what is asked for: 二月份的订单里, 工资不算. "tells" is about something else, such as why
   * somebody asks, and "idle" about nothing.
   */
  role: "asks" | "joins" | "tells" | "idle";
  sentence: Sentence;
}

const ASKS = /[几谁哪啥]|多[少久长大]|什么|怎|咋|(.)不\1/;
/** 再做几张海报, 店里几个伙计, 想把几家的账对一对, 有几家我定了额度 */
const SOME =
  /^(?:我?[想要]*把|有(?=几[^我]{1,3}我)|(?:再|[想需]?要|来)?[做印打弄加来]|(?:店里|我们|咱们?|[这那])+)几[^月点折]/;
/** 交没交呢 asks, and 电话给我 asks for it. */
const ASKS_AS_WELL =
  /^有没有|(.)了?没\1|[吗么没伐]$|没有$|还是|(?:电话|手机|号码?|地址|名单)[也都]?(?:[给发告]诉?我)发?(?:一?[下个])?$/;
/** What somebody does, fears or has in mind: 我怕不够, 想先跟她对一下. */
const OWN_DEEDS =
  /^(?:所以|因为)?(?:[^,，]{1,5}[让叫喊](?=我))?(?:[今明昨后前]天|[今明]年(?=[好再]去)|[下上]午|晚上|月底|下周|等[会下]儿?)?(?:我(?![们是])|(?:我们|咱们?)[^,，]{0,3}(?:[想要得怕]|打算|准备)|[想怕好]|再(?=去)|要(?!是)|打算|准备|担心)(?![想要]?(?:知道|请|问|了解|看|查|比))/;
export const DOUBTS = /^(?:我们?|咱们?)?[^,，]{0,2}(?:怕|担心|寻思|琢磨|感觉|觉[得着])/;
/** 我说五块，对不对 */
const CLAIMS = /^我(?:跟他|给他)?[说报]/;
/** 老板晚上要过来看账, 赵经理打电话来催货款, 房东又要涨, 别再给停了 */
const REPORTS =
  /说|催|[午晚天]来$|来[过了]?个?电话|等着|过来|要来|找我|又[要想]|别再|[让叫喊]我(?!.{0,3}[查看算找问统报数])/;
/** 何姐说她转过钱，收到没 */
const SENT = /说.*[转打汇]/;
/** 帮我查查: what stood before was at most the reason. */
const WISHES = /^(?:[那就请你您]|麻烦|所以|干脆|顺便)*(?:[帮替给]我们?|帮忙)[^,，]{0,2}(?=[查看找算数列翻把])/;
/** Words that only lead to the question: 你帮我看一看, 麻烦你了. */
const IDLE = askedWords("list how he me again");

/** 25一盒 tells a price, and sets no limit. */
export const isLimit = (figure: Figure) =>
  !("value" in figure && figure.value === 1) && !(figure.kind === "money" && figure.role === "price");

const FORGOT = /想不起|记不|忘/;
/** 光看营业额看不出挣没挣钱: why somebody asks. */
const CANNOT_TELL = /[看算想弄搞分说][^,，]?不(?:出|清|懂|明白|准)/;

/** 发票开了没有，我该怎么回她 */
const HOW_TO_REPLY = /^(?:那?我)?[该要]?怎么[跟给对和]?[^,，]{0,4}[回说讲答](?:[他她]们?|人家)?$/;

function roleOf(sentence: Sentence, isBehind: boolean): Clause["role"] {
  const { typed, pieces } = sentence;
  if (isBehind && HOW_TO_REPLY.test(typed)) return "idle";
  if (isBehind && CANNOT_TELL.test(typed)) return "tells";
  const question = readQuestion(sentence);
  const { about, names, goods, days, limit, figures, unread } = question;
  const isEmpty =
    names.length + goods.length + figures.length === 0 &&
    !limit &&
    !pieces.some(isA("count", "period", "day", "place"));
  if (isEmpty && [...about].every((word) => IDLE.includes(word))) return unread.length > 0 ? "tells" : "idle";
  const asks = (piece: Piece) => isA("asked")(piece) && ASKS.test(piece.text);
  const isQuestion = asksWhether(sentence) || ASKS_AS_WELL.test(typed) || questionPieces(sentence).some(asks);
  // 我想不起来是哪一家了
  const hasTopic = [...about].some((word) => !SHAPE_WORDS.includes(word) && !IDLE.includes(word));
  if (FORGOT.test(typed) && !hasTopic) return "tells";
  // 彩打今年做了多少张，黑白呢
  if (isBehind && typed.endsWith("呢") && unread.length === 0) return "asks";
  // 平均一单多少，就说这个月; 卖了多少钱，我是说名片
  const isOfWhat = isA("filler", "period", "day", "goods", "trait", "category", "customer");
  if (isBehind && !/[说问]$/.test(typed) && questionPieces(sentence).every(isOfWhat)) return "joins";
  // 我看看还能不能再赊给他
  if ((isQuestion || about.has("overLimit")) && !DOUBTS.test(typed) && !SOME.test(typed)) return "asks";
  if (WISHES.test(typed) && hasTopic && isAsking(sentence, question)) return "asks";
  const isLimiting = isAbout(about, "except|only") || typed.endsWith("的") || figures.some(isLimit);
  const isMeasured = pieces.some(isA("size", "length", "area", "pages"));
  // 王建国最近一次过来，做的什么
  const isVisit = about.has("last") && unread.length === 0;
  const isOther =
    OWN_DEEDS.test(typed) ||
    (REPORTS.test(typed) && !SENT.test(typed) && !isVisit) ||
    (isBehind && unread.length > 0 && days.length === 0);
  return CLAIMS.test(typed) || (isOther && !isLimiting && !isMeasured) ? "tells" : "joins";
}

/** 上个月，也就是二月份 says it again; who wants to know is no part of 老婆问我上个月赚了多少 and 老板叫我查一下, nor the manner of 你帮我查查好吗. */
const ASIDE =
  /^.*也就是|^(?:[^,，]{1,5}(?:问(?:我们?|咱们?)|[让叫要喊](?:我们?|咱们?)(?=[帮去来]*[查看算找问统报]))|[他她]们?问|我[^,，想要就再只先也来]{1,2}问)(?=.)|(?<=[查看算找加列说][^,，]{0,3})[好行]吗$/g;

const BOTH = /^(.+?)(?:[和跟及与]|还有)(.+?)(?:分别|各)[是有]?((?:多少|几).*)$/;

const AND_OWED = /(?<=多少钱?|几次)(?=(?:现在|一共|总共)?还[欠差剩]多少)/;

/** 预存和欠款分别是多少, 上个月付了多少还欠多少 */
function twoFigures(text: string, shop: ShopWords): string[] {
  if (AND_OWED.test(text)) return text.split(AND_OWED);
  const [, first = "", second = "", asks] = BOTH.exec(text) ?? [];
  const [one, other] = [first, second].map((each) => readQuestion(readSentence(each, shop)));
  const isFigure =
    one &&
    other &&
    other.names.length + other.goods.length === 0 &&
    one.about.size > one.names.length + one.days.length;
  return isFigure ? [first + asks, second + asks] : [text];
}

/** By the marks or else by the blanks. */
export function clausesOf({ typed, shop, now }: Sentence): Clause[] {
  const split = (mark: RegExp) => typed.split(mark).flatMap((part) => part.trim() || []);
  const marked = split(/[,，;；。？?！!：\n]|:(?!\d)/);
  const texts = (marked.length > 1 ? marked : split(/\s+/)).flatMap((text) => twoFigures(text, shop));
  let isBehind = false;
  const clauses = texts.map((each): Clause => {
    const text = each.replace(ASIDE, "");
    const sentence = readSentence(text, shop, now);
    const role = roleOf(sentence, isBehind);
    isBehind ||=
      role === "asks" || text.endsWith("呢") || (role === "joins" && isAsking(sentence, readQuestion(sentence)));
    return { text, sentence, role };
  });
  // 纸快用完了，帮我找找恒丰纸业的号码; 有几家我定了额度，帮我看看谁超了
  const wish = clauses.map(({ text, role }) => role === "asks" && WISHES.test(text)).lastIndexOf(true);
  const isReason = ({ text, role, sentence }: Clause, place: number) =>
    place < wish &&
    role === "joins" &&
    (readQuestion(sentence).unread.length > 0 || /[了着]$|(?<![欠差给])我(?![们的])/.test(text));
  // 隔壁老板问我生意怎么样，帮我看看这个月做了多少
  const isReported = ({ text, role, sentence }: Clause, place: number) => {
    const { names, goods, days } = readQuestion(sentence);
    return place < wish && role === "asks" && text !== texts[place] && names.length + goods.length + days.length === 0;
  };
  return clauses.map((clause, place) =>
    isReason(clause, place) || isReported(clause, place) ? { ...clause, role: "tells" } : clause,
  );
}

export const isAsked = ({ role }: Clause) => role === "asks";

/** What is done with goods is the same matter: 昨天谁来了，买了什么. */
const SALES = askedWords("sold made bought ordered came turnover results");
/** They tell one of several records. */
const PICKS = askedWords("last earliest latest longest most least oneOrder first");

/** 启明小学上次做了什么，多少钱 asks more of the same, and 做了几单，最后一单是哪天 of something else. */
function isSameQuestion(asked: readonly Clause[], second: Clause): boolean {
  const { shop, now } = second.sentence;
  const first = textOf(asked);
  const { about: before, names: named, days: told } = readQuestion(readSentence(first, shop, now));
  const { about } = readQuestion(readSentence(`${first}，${second.text}`, shop, now));
  const { about: asks, names, goods, days } = readQuestion(second.sentence);
  // 华兴装饰今天付钱了吗，还差多少: of all that they owe, and not of what was ordered today.
  if (isAbout(asks, "owed much") && isAbout(before, "customer period !orders")) return false;
  // 二月份谁提成最高，拿了多少
  const isRanked = before.has("most") || before.has("least");
  const isOfSales = isRanked || SALES.some((word) => before.has(word));
  const isSame = (word: Asked) =>
    before.has(word) ||
    (isOfSales && SALES.includes(word)) ||
    // A4纸上次进了多少包，单价多少
    (word === "price" && before.has("restocked")) ||
    (SHAPE_WORDS.includes(word) && !PICKS.includes(word));
  // 电费比上个月多了还是少了，多多少
  if (/^[多少高低]了?多少钱?$/.test(second.text) && isAbout(before, "better|compared")) return true;
  // 1月和2月营业额各多少，差多少
  if (/^相?差了?多少钱?$/.test(second.text) && Math.max(named.length, told.length) > 1) return true;
  const isNamed = names.every(({ name }) => named.some((each) => each.name === name));
  return isNamed && goods.length + days.length === 0 && [...about].every(isSame);
}

/** A question with what belongs to it, and what was told before. */
export interface Part {
  asked: readonly Clause[];
  told: readonly Clause[];
}

export function partsOf(clauses: readonly Clause[]): Part[] {
  const parts: { asked: Clause[]; told: Clause[] }[] = [];
  let next: (typeof parts)[number] = { asked: [], told: [] };

  const end = clauses.map(isAsked).lastIndexOf(true);
  for (const [place, clause] of clauses.entries()) {
    const last = parts.at(-1)?.asked;
    const isMore = last && isAsked(clause) && next.asked.length === 0 && isSameQuestion(last, clause);
    if (clause.role === "idle") continue;
    if (clause.role === "tells") next.told.push(clause);
    else if (last && (isMore || place > end)) last.push(clause);
    else next.asked.push(clause);
    if (!isAsked(clause) || isMore) continue;
    parts.push(next);
    next = { asked: [], told: [] };
  }
  return parts.length === 0 && next.asked.length > 0 ? [next] : parts;
}
