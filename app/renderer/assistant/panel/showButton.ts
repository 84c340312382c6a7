import type { PageKey } from "../../core/pageTitles";
import { highlightPageButton } from "../tasks/actions/pageElements";
import { openPage } from "./actions/leaving";
import type { Panel } from "./panel";

/** Takes the user to a page and points at the button that they need there. */
export async function showButton(panel: Panel, page: PageKey, label: string): Promise<void> {
  panel.stepAside();
  if (!(await openPage(panel, page))) return;
  if (label && !(await highlightPageButton(label))) {
    panel.app().toast(`没找到「${label}」这颗按钮，请对照回答里的名字找一下`, "info");
  }
}
