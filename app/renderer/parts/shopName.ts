import type { Settings } from "../core/records/settings";

type Names = Pick<Settings, "storeName" | "branchName">;

/** The shop as its sign reads: the branch in brackets, unless the name says it already. */
export function shopDisplayName({ storeName, branchName }: Names): string {
  const [store, branch] = [storeName.trim(), branchName.trim()];
  return branch === "" || store.includes(branch) ? store : `${store}（${branch}）`;
}

/** As many letters as the menu has room for in a line. */
const SIGN_LINE = 9;

/** A long name in two lines of even length, so that the second is no lone word. Names with blanks break there. */
export function signLines(storeName: string): string[] {
  const name = storeName.trim();
  if (name.length <= SIGN_LINE || /[ a-z]/i.test(name)) return [name];
  const middle = Math.ceil(name.length / 2);
  return [name.slice(0, middle), name.slice(middle)];
}

/** Who works where, under the page's title. */
export const frameSubtitle = (userName: string, { storeName, branchName }: Names) =>
  userName + (storeName && ` · ${storeName}`) + (branchName && `（${branchName}）`);

/** How to reach the shop, in one line of its papers. */
export const shopReach = ({ phone, wechat, qq }: Pick<Settings, "phone" | "wechat" | "qq">) =>
  [phone && `电话：${phone}`, wechat && `\u3000微信：${wechat}`, qq && `\u3000QQ：${qq}`].filter(Boolean).join("");
