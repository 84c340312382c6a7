import { prepayBalances } from "../../core/cashFlow";
import { formatFixed } from "../../core/numbers";
import { PAGE_TITLES } from "../../core/pageTitles";
import { CAP_INFO } from "../../core/permissions";
import { mayOpen, PAGE_CAPS } from "../../parts/navigation";
import { replyWith } from "./aiAnswers";
import type { Asker, QueryData } from "./askOptions";
import type { AssistantReply } from "./assistantReply";
import { permissionRefusal } from "./permissionRefusal";
import { withoutFiller } from "./query/filler";
import { parseContext } from "./query/parseContext";
import { NAMED, readQuestion } from "./query/question";

// What pages tell and no query finds: how many suppliers there are, and what a customer has paid in advance.

const HOW_MANY_SUPPLIERS = /供[货应]商/;
const PREPAID = /预存款?|预付款?|储值|充值|充的钱|卡里|卡上/;

/** Whether nothing else is said: 恒丰的供应商 and 上个月的预存 ask for something more. */
const isAll = (text: string, ...words: readonly RegExp[]) =>
  !/[\p{L}\p{N}]/u.test(withoutFiller(words.reduce((rest, word) => rest.replace(word, " "), text)));

/** The fact, for those who may open the page that shows it. */
function tell(page: "suppliers" | "customers", answer: string, { can }: Asker): AssistantReply {
  const cap = PAGE_CAPS[page];
  if (cap && !mayOpen(page, can)) return replyWith(permissionRefusal(CAP_INFO[cap].label, PAGE_TITLES[page]));
  return replyWith(answer, { route: page });
}

export function answerFact(typed: string, data: QueryData, asker: Asker): AssistantReply | null {
  const { text, mentions, range } = readQuestion(typed, parseContext(data), new Date());
  if (range || !/多少|几|剩|余额|还有/.test(text)) return null;
  const { suppliers, customers, orders, prepays } = data;
  if (mentions.length === 0 && HOW_MANY_SUPPLIERS.test(text) && isAll(text, HOW_MANY_SUPPLIERS)) {
    const names = suppliers.map(({ name }) => name).join("、");
    return tell("suppliers", `供货商共 ${suppliers.length} 家${names && `：${names}`}。`, asker);
  }
  const [{ customer: name = "" } = {}, other] = mentions;
  const customer = customers.find((each) => each.name === name);
  const isPrepaid = PREPAID.test(text) && isAll(text, PREPAID, new RegExp(NAMED), /余额|剩下?/);
  if (!customer || other || !prepays || !isPrepaid) return null;
  const balance = prepayBalances(prepays, orders).get(customer.id) ?? 0;
  return tell("customers", `「${name}」预存余额 ${formatFixed(balance)} 元。`, asker);
}
