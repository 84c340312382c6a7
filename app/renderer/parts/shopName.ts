import type { Settings } from "../core/records/settings";

type Names = Pick<Settings, "storeName" | "branchName">;

/** The shop as its sign reads: the branch in brackets, unless the name says it already. */
export function shopDisplayName({ storeName, branchName }: Names): string {
  const [store, branch] = [storeName.trim(), branchName.trim()];
  return branch === "" || store.includes(branch) ? store : `${store}（${branch}）`;
}

/** Who works where, under the page's title. */
export const frameSubtitle = (userName: string, { storeName, branchName }: Names) =>
  userName + (storeName && ` · ${storeName}`) + (branchName && `（${branchName}）`);
