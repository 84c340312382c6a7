import { expect, test } from "vitest";
import type { WebImageSearchResult } from "./imageSearch";
import { noteOnSearch } from "./searchNotes";

const hit = { key: "commons:1", thumb: "", full: "", title: "", source: "Wikimedia" };

test.each<[string, Partial<WebImageSearchResult>, string | undefined, boolean?]>([
  ["the service found some", { hits: [hit], provider: "tencent" }, undefined],
  ["the service found none, others did", { hits: [hit], provider: "free" }, "腾讯搜图没返回结果，已用备用图库补充。"],
  [
    "the service is switched off, others found some",
    { hits: [hit], provider: "free", tencentIssue: "disabled" },
    "联网搜图还没开启（服务端没配腾讯云密钥），已用备用图库补上一些结果。",
  ],
  [
    "no connection",
    { allFailed: true, tencentIssue: "network" },
    "连不上服务器（可能是网络不通）。先用「本店图库」或相册，等恢复后再试。",
    true,
  ],
  [
    "nobody found any",
    {},
    "没有搜到相关图片。换个更通用的关键词试试，比如「书籍装订」「名片」；或者直接用本店实拍图。",
  ],
])("%s", (_case, result, text, warning) => {
  const note = noteOnSearch({ hits: [], provider: "", allFailed: false, errors: [], ...result });
  expect([note?.text, note?.warning]).toEqual([text, warning]);
});
