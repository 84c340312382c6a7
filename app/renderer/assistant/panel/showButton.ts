import type { PageKey } from "../../core/pageTitles";
import { highlightPageButton } from "../tasks/actions/pageElements";
import type { Panel } from "./panel";

/** Takes the user to a page and points at the button that they need there. */
export async function showButton({ app, go, stepAside }: Panel, page: PageKey, label: string): Promise<void> {
  stepAside();
  go(page);
  if (label && !(await highlightPageButton(label))) {
    app().toast(`没找到「${label}」这颗按钮，请对照回答里的名字找一下`, "info");
  }
}
