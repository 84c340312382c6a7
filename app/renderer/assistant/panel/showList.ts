import type { ListFilters } from "../../cloud/ai/assistantActions";
import type { PageKey } from "../../core/pageTitles";
import { publishFilterHandoff } from "../../parts/handoff/filterHandoff";
import { openPage } from "./actions/leaving";
import type { Panel } from "./panel";

/** Opens the list page that shows the same records as an answer. */
export async function showList(panel: Panel, page: PageKey, filters: ListFilters): Promise<void> {
  panel.stepAside();
  if (await openPage(panel, page)) publishFilterHandoff(page, filters);
}
