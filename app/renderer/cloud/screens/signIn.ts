import type { Settings } from "../../core/records/settings";

/** The shop in the page's top bar: the branch in brackets behind its name. */
export function shopLabel({ storeName, branchName }: Pick<Settings, "storeName" | "branchName">): string {
  const [store, branch] = [storeName.trim(), branchName.trim()];
  return branch ? `${store}（${branch}）` : store;
}
