import type { ImageSearchIssue, WebImageSearchResult } from "./imageSearch";

/** What the dialog says below the pictures. */
export interface PickerNote {
  text: string;
  warning?: boolean;
}

const ISSUE_TEXTS: Record<ImageSearchIssue, string> = {
  not_deployed: "联网搜图还没上线（服务端还是旧版本）",
  disabled: "联网搜图还没开启（服务端没配腾讯云密钥）",
  network: "连不上服务器（可能是网络不通）",
  other: "联网搜图暂时不可用",
};

/** What there is to say about a search; nothing when the service's own search answered it. */
export function noteOnSearch(result: WebImageSearchResult): PickerNote | undefined {
  const { hits, provider, allFailed, tencentIssue } = result;
  const issue = tencentIssue && ISSUE_TEXTS[tencentIssue];
  if (hits.length > 0) {
    if (provider !== "free") return undefined;
    return { text: issue ? `${issue}，已用备用图库补上一些结果。` : "腾讯搜图没返回结果，已用备用图库补充。" };
  }
  if (issue) return { text: `${issue}。先用「本店图库」或相册，等恢复后再试。`, warning: true };
  if (allFailed) {
    return { text: "连不上图片库（可能是网络不通）。建议改用「本店图库」或相册。", warning: true };
  }
  return {
    text: "没有搜到相关图片。换个更通用的关键词试试，比如「书籍装订」「名片」；或者直接用本店实拍图。",
  };
}
