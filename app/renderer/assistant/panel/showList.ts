import type { PageKey } from "../../core/pageTitles";
import { publishFilterHandoff } from "../../parts/filterHandoff";
import type { ListFilters } from "../client/assistantActions";
import type { Panel } from "./panel";

/** Opens the list page that shows the same records as an answer. */
export function showList({ go, stepAside }: Panel, page: PageKey, filters: ListFilters): void {
  publishFilterHandoff(page, filters);
  stepAside();
  go(page);
}
