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

/** How to reach the shop, in one line of its papers. */
export const shopReach = ({ phone, wechat, qq }: Pick<Settings, "phone" | "wechat" | "qq">) =>
  [phone && `电话：${phone}`, wechat && `\u3000微信：${wechat}`, qq && `\u3000QQ：${qq}`].filter(Boolean).join("");
