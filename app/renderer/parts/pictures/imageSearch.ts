import { askAiImageSearch } from "../../cloud/ai/aiOperations";
import { CloudError } from "../../cloud/cloudError";
import { fetchWithTimeout } from "../../cloud/images";
import { resolveApiUrl } from "../../cloud/serverOperations";
import { getStoredDeviceTag } from "../../cloud/session";
import { messageOf } from "../../core/basics/texts";
import { asObject, asText } from "../../core/basics/values";

// Pictures from the web: the service's own search first, then two public collections.

const PUBLIC_IMAGE_API_TIMEOUT_MS = 8_000;

/** A picture on offer; the user's choice among them is taken into the library. */
export type WebImageHit = {
  key: string;
  thumb: string;
  full: string;
  title: string;
  /** Where it comes from, as the user reads it. */
  source: string;
  siteName?: string;
  width?: number;
  height?: number;
};

const asList = (value: unknown) => (Array.isArray(value) ? value.map(asObject) : []);
const asSize = (value: unknown) => (typeof value === "number" ? value : undefined);

export async function searchCloudImages(keyword: string): Promise<WebImageHit[]> {
  const { hits } = await askAiImageSearch({ keyword, deviceTag: getStoredDeviceTag() });
  return asList(hits).map(({ id, thumb, full, title, siteName, width, height }) => ({
    key: `wimgs:${id}`,
    thumb: resolveApiUrl(asText(thumb)),
    full: resolveApiUrl(asText(full)),
    title: asText(title) || asText(siteName) || keyword,
    source: asText(siteName) || "网图",
    siteName: asText(siteName),
    width: asSize(width),
    height: asSize(height),
  }));
}

export async function searchWikimediaCommons(keyword: string): Promise<WebImageHit[]> {
  const query = new URLSearchParams({
    action: "query",
    format: "json",
    origin: "*",
    generator: "search",
    gsrsearch: keyword,
    gsrnamespace: "6", // files
    gsrlimit: "40",
    prop: "imageinfo",
    iiprop: "url",
    iiurlwidth: "640",
  });
  const answer = await fetchPublicJson(`https://commons.wikimedia.org/w/api.php?${query}`);
  const pages = Object.values(asObject(asObject(asObject(answer).query).pages)).map(asObject);
  return pages.flatMap(({ pageid, title, imageinfo }) => {
    const info = asList(imageinfo)[0] ?? {};
    const [thumb, full] = [asText(info.thumburl), asText(info.url)];
    if (!thumb || !/\.(jpe?g|png|webp)$/i.test(full)) return [];
    return { key: `commons:${pageid ?? full}`, thumb, full, title: asText(title), source: "Wikimedia" };
  });
}

export async function searchOpenverse(keyword: string): Promise<WebImageHit[]> {
  const address = `https://api.openverse.org/v1/images/?q=${encodeURIComponent(keyword)}&page_size=40`;
  return asList(asObject(await fetchPublicJson(address)).results).flatMap(({ id, url, thumbnail, title }) => {
    const [thumb, full] = [asText(thumbnail), asText(url)];
    if (!thumb || !full) return [];
    return { key: `openverse:${id || full}`, thumb, full, title: asText(title), source: "Openverse" };
  });
}

/** The collections to try, in this order, when the service's search finds nothing. */
export const PUBLIC_IMAGE_PROVIDERS = [
  { name: "Wikimedia", run: searchWikimediaCommons },
  { name: "Openverse", run: searchOpenverse },
] as const;

export const fetchPublicJson = (url: string): Promise<unknown> =>
  fetchWithTimeout(url, PUBLIC_IMAGE_API_TIMEOUT_MS, (response) => {
    if (!response.ok) throw new Error(`HTTP ${response.status}`);
    return response.json();
  });

export type ImageSearchIssue = "not_deployed" | "disabled" | "network" | "other";

/** Why the service's search failed. */
export function classifyImageSearchError(error: unknown): ImageSearchIssue {
  const status = error instanceof CloudError ? error.status : undefined;
  if (status === 404) return "not_deployed";
  if (status === 503) return "disabled";
  if (status === 0) return "network";
  return error instanceof Error && /未开启|未配置|没有配置/.test(error.message) ? "disabled" : "other";
}

export type WebImageSearchResult = {
  hits: WebImageHit[];
  /** Who found them: the service's search or a public collection; empty when nobody did. */
  provider: "tencent" | "free" | "";
  /** True when every search failed, not when one merely found nothing. */
  allFailed: boolean;
  /** A line for each search that gave nothing. */
  errors: string[];
  /** Why the service's search failed. */
  tencentIssue?: ImageSearchIssue;
};

/** Asks one search after the other until one finds something. Never fails. */
export async function searchWebImages(keyword: string): Promise<WebImageSearchResult> {
  const word = keyword.trim();
  const nothing: WebImageSearchResult = { hits: [], provider: "", allFailed: false, errors: [] };
  if (!word) return nothing;

  const errors: string[] = [];
  let failures = 0;
  let issue: { tencentIssue?: ImageSearchIssue } = {};
  const tried = async (name: string, run: (keyword: string) => Promise<WebImageHit[]>) => {
    try {
      return await run(word);
    } catch (error) {
      failures += 1;
      errors.push(`${name}：${messageOf(error)}`);
      if (run === searchCloudImages) issue = { tencentIssue: classifyImageSearchError(error) };
      return [];
    }
  };

  const hits = await tried("腾讯搜图", searchCloudImages);
  if (hits.length > 0) return { ...nothing, hits, provider: "tencent" };
  if (failures === 0) errors.push("腾讯搜图：没有搜到相关图片");
  for (const { name, run } of PUBLIC_IMAGE_PROVIDERS) {
    const found = await tried(name, run);
    if (found.length > 0) return { ...nothing, hits: found, provider: "free", errors, ...issue };
  }
  return { ...nothing, allFailed: failures === 1 + PUBLIC_IMAGE_PROVIDERS.length, errors, ...issue };
}
