import { messageOf } from "../../../../core/basics/texts";
import { findWantedTable, pastedCells } from "../../../../core/reading/pastedTable";
import { readSentence, type ShopWords } from "../../../../core/reading/readSentence";
import { readWholeWorkbook } from "../../../../documents/readWorkbook";
import { wantedLines } from "../../../../extract/wantedList";
import { replyWith } from "../../../answers/aiAnswers";
import { answerList, type NamedTable } from "../../../answers/intents/draftOfList";
import { wantsOrder } from "../../../answers/openDrafts";
import { shopWords } from "../../../answers/shopWords";
import { attachmentKind } from "../../../tasks/files/attachments";
import { parseSessionFileLocally } from "../../../tasks/files/readSessionFile";
import { give } from "../answer";
import { handBackRest } from "../handBack";
import type { Step } from "../turn";
import { checkRights } from "./checkRights";
import { noteQuestion } from "./runTask";

/** 给恒润地产报价, 按这个清单做一份报价单; but 把报价导入货品 and 打印这份报价单 want something else. */
const WANTS_QUOTE = /报个?价/;
const WANTS_OTHER = /导|录入|记录|历史|旧账|价目|价格表|打印|复印|彩[打印]|黑白|怎么|看看|看一下|什么/;
/** 开单 with a PDF may want it printed; 按这份清单开单 does not. */
const NAMES_LIST = /清单|明细|表|照|按/;

function wishedKind(wish: string, shop: ShopWords): "quote" | "order" | undefined {
  if (WANTS_OTHER.test(wish)) return undefined;
  return wantsOrder(readSentence(wish, shop)) ? "order" : WANTS_QUOTE.test(wish) ? "quote" : undefined;
}

async function tablesOf(file: File, tell: (text: string) => void): Promise<readonly NamedTable[]> {
  if (attachmentKind(file) === "sheet") {
    const sheets = await readWholeWorkbook(file);
    return sheets.map(({ name, texts }) => ({ name, rows: texts }));
  }
  const { doc } = await parseSessionFileLocally(file, { onProgress: tell });
  const tables = doc?.tables ?? [];
  return tables.some(({ rows }) => findWantedTable(rows))
    ? tables.map(({ rows }) => ({ rows }))
    : [{ rows: wantedLines(doc?.text ?? "") }];
}

/**
 * A customer's list of what they want, in a file or copied out of one, becomes a quote or an order. Without a table that names
 * goods and their number, a PDF is still a job to be printed; of other files the user is told what to do instead.
 */
export const draftList: Step = async (turn) => {
  const { panel, typed, files, tell, isCurrent } = turn;
  const [wish = ""] = typed.split(/\r?\n/);
  const shop = shopWords(panel.app());
  const kind = wishedKind(wish, shop);
  if (!kind) return false;
  const file = files.find((each) => ["sheet", "word", "pdf"].includes(attachmentKind(each) ?? ""));
  const isPdf = file && attachmentKind(file) === "pdf";
  // A pasted list that orders something is read as a sentence.
  if (!file && (files.length > 0 || !typed.includes("\t") || kind === "order")) return false;
  if (isPdf && kind === "order" && !NAMES_LIST.test(wish)) return false;
  if (await checkRights(turn)) return true;
  if (file) tell("正在本机读取清单…");
  let fault = "";
  const tables = file
    ? await tablesOf(file, tell).catch((error) => {
        fault = messageOf(error);
        return [];
      })
    : [{ rows: pastedCells(typed) }];
  if (!isCurrent()) return true;
  const reply = answerList(readSentence(wish, shop), tables, panel.app(), kind);
  if (!reply && (!file || isPdf)) return false;
  noteQuestion(turn);
  if (!file) return reply !== null && give(turn, reply);
  handBackRest(turn, file, `一次只照一份清单${kind === "order" ? "开单" : "报价"}`);
  const next = `把要做的东西和数量打字发给我，比如「名片10盒，海报20张」，我来拟${kind === "order" ? "单" : "报价"}。`;
  const lack = fault ? `「${file.name}」读不了：${fault}。` : `「${file.name}」里没找到写着名称和数量的表格。`;
  return give(turn, reply ?? replyWith(lack + next));
};
