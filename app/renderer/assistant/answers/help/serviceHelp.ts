import { type AiAnswer, askAiHelp } from "../../../cloud/ai/aiOperations";
import { asText, asTexts } from "../../../core/basics/values";
import { type AiRequest, answerSource, replyWith } from "../aiAnswers";
import type { AssistantReply } from "../assistantReply";
import { isNoMaterialAnswer } from "../knowledge/askKnowledge";
import { isIndustryQuestion, isKnowledgeQuestion, offlineIndustryReply } from "../knowledge/tradeQuestions";
import { entranceTo } from "./helpRecords";
import { buildManualCards, hintMatchesCards, isManualRoute, type ManualCard } from "./manualSearch";

// Has the service answer from the pages of the manual that fit the question.

/** The service's answer. It sends people only to pages of the manual, and points only at buttons that the cards name. */
function normalizeAskReply(reply: AiAnswer, cards: readonly ManualCard[]): AssistantReply | null {
  const answer = asText(reply.answer).trim();
  if (!answer) return null;
  const page = asText(reply.route);
  const route = isManualRoute(page) ? entranceTo(page) : "";
  const hint = asText(reply.hint);
  return replyWith(answer, {
    route,
    hint: route !== "" && route === page && hintMatchesCards(cards, hint) ? hint : "",
    followups: asTexts(reply.followups).slice(0, 3),
    source: answerSource(reply),
  });
}

const SMALL_TALK = new RegExp(
  "^(?:你好|您好|你是谁|你叫什么|在吗|哈喽|嗨|谢谢|晚安|早上好|晚上好|讲个笑话|你能做什么" +
    "|(?:你真|你是人工|我心情|陪我聊).{0,4}|我讨厌.{0,6})[。！？!?，,]*$",
);
const APP_HELP_TOPIC_PATTERN =
  /版本|安装|下载|升级|设置|账号|密码|备份|同步|导出|导入|打印|模板|员工|权限|退款|发票|库存|盘点|客户|单据|报表|登录|注册|注销|二维码|文件|PDF|Word|Excel|CAD/;

const withoutPage = (reply: AssistantReply): AssistantReply => ({ ...reply, route: "", hint: "" });

/** A page that goes with chatter, or with an answer that there is none, would only mislead. */
function checkHelp(reply: AssistantReply, text: string): AssistantReply {
  if (SMALL_TALK.test(text)) return withoutPage(reply);
  if (!isNoMaterialAnswer(reply.answer)) return reply;
  if (isIndustryQuestion(text)) return offlineIndustryReply("这个问题知识库暂时没有对应资料，以下为本地整理的通用判断");
  return isKnowledgeQuestion(text) || APP_HELP_TOPIC_PATTERN.test(text) ? reply : withoutPage(reply);
}

/** Null when the service answers nothing that can be shown. Fails when it cannot be reached. */
export async function askServiceHelp(
  question: string,
  openPage: string,
  request: AiRequest,
): Promise<AssistantReply | null> {
  const cards = buildManualCards(question, openPage);
  const reply = normalizeAskReply(await askAiHelp({ ...request, question, cards }), cards);
  return reply && checkHelp(reply, question);
}
