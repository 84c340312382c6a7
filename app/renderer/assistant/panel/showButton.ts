import type { ListFilters } from "../../cloud/ai/assistantActions";
import type { PageKey } from "../../core/pageTitles";
import { publishFilterHandoff } from "../../parts/handoff/filterHandoff";
import { highlightPageButton } from "../tasks/actions/pageElements";
import { openPage } from "./actions/leaving";
import type { Panel } from "./panel";

/** Takes the user to a page, lists there what is meant, and points at the button that they need. */
export async function showButton(panel: Panel, page: PageKey, label: string, filters?: ListFilters): Promise<void> {
  panel.stepAside();
  if (!(await openPage(panel, page))) return;
  if (filters) publishFilterHandoff(page, filters);
  if (label && !(await highlightPageButton(label))) {
    panel.app().toast(`没找到「${label}」这颗按钮，请对照回答里的名字找一下`, "info");
  }
}
