import { type AiAnswer, fetchKnowledgeEntry } from "../../../cloud/ai/aiOperations";
import type { Citation } from "../../../cloud/ai/harnessAnswers";
import { messageOf } from "../../../core/basics/texts";
import { asText, asTexts } from "../../../core/basics/values";
import { PAGE_TITLES } from "../../../core/pageTitles";
import { labelOf } from "../../../core/vocabulary";
import { actionsFromCitation } from "../../tasks/citations";
import { runTaskAction } from "../actions/runTaskAction";
import type { Panel } from "../panel";
import type { Service } from "./service";

/** An entry of the knowledge that the service answers from. */
export interface KnowledgeEntry {
  title: string;
  category: string;
  /** What it is about, when that is a message of the program. */
  errorText: string;
  body: string;
  steps: string[];
  /** The page that it belongs to, in words. */
  page: string;
  origin: string;
}

const ORIGINS: Readonly<Record<string, string>> = {
  kb: "行业知识库",
  manual: "本机手册",
  error: "错误码库",
  system: "系统地图",
  marketing: "营销能力",
};

const readEntry = ({ title, category, errorText, body, steps, page, origin }: AiAnswer): KnowledgeEntry => ({
  title: asText(title),
  category: asText(category),
  errorText: asText(errorText),
  body: asText(body),
  steps: asTexts(steps),
  page: labelOf(PAGE_TITLES, asText(page)),
  origin: labelOf(ORIGINS, origin, "行业知识库"),
});

const knowledgeIdOf = ({ ref, id }: Citation) => (ref || id).match(/^kb:(.+)/)?.[1];

/** Shows where an answer comes from: the entry itself, or the place on a page. */
export async function openCitation(
  panel: Panel,
  service: Service,
  citation: Citation,
  { question, traceId }: { question: string; traceId?: string },
): Promise<void> {
  const id = knowledgeIdOf(citation);
  if (!id) {
    for (const action of actionsFromCitation(citation, question)) {
      await runTaskAction(panel, action, { question, quiet: true, traceId, receiptRate: service.state.receiptRate });
    }
    return;
  }
  const reading = {};
  panel.view.set({ source: reading });
  const source = await fetchKnowledgeEntry(id).then(
    (answer) => ({ entry: readEntry(answer) }),
    (error) => ({ error: messageOf(error) || "这条知识来源暂时读不到，请稍后再试" }),
  );
  // It may have been closed, or another one opened.
  if (panel.view.state.source === reading) panel.view.set({ source });
}
