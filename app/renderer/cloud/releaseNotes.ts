export type ReleaseNote = { version: string; date?: string; items: readonly string[] };

/** What each version brought, newest first; the sign-in page lists them as they stand. */
export const RELEASE_NOTES: readonly ReleaseNote[] = [
  {
    version: "1.47.0",
    items: [
      "【云端版】断网时可用 6 位离线解锁码打开本机账本继续记账，联网登录后自动补传。",
      "【云端版】同一家店的多台电脑实时同步；别的电脑刚改过的单据会先刷新再让你保存，不会互相覆盖。",
      "【单机版 · 免费版】账本只存在本机，不连接云端；升级只替换软件本身，账目都会保留。",
    ],
  },
];
