import { expect, test, vi } from "vitest";
import { prepareWindow } from "../../../../tests/support/device";
import { serviceForFile } from "../../../../tests/support/fileService";

const service = await serviceForFile();

/** The answers of the three searches, in the order in which they are asked. */
async function searchWith(...answers: (() => Response | Promise<Response>)[]) {
  prepareWindow(service.url);
  const { searchWebImages } = await import("./imageSearch");
  const asked = [...answers];
  vi.stubGlobal("fetch", async () => asked.shift()?.());
  return searchWebImages(" 名片 ");
}
const json =
  (body: unknown, status = 200) =>
  () =>
    Response.json(body, { status });
const openverse = json({ results: [{ id: 1, url: "https://x/full", thumbnail: "https://x/thumb" }, { id: 2 }] });

test("takes the service's pictures first", async () => {
  const result = await searchWith(json({ hits: [{ id: 7, thumb: "/t/7", full: "https://x/7", siteName: "" }] }));
  expect(result).toMatchObject({
    provider: "tencent",
    errors: [],
    hits: [{ key: "wimgs:7", thumb: `${service.url}/t/7`, full: "https://x/7", title: "名片", source: "网图" }],
  });
});

test("goes on to the public collections and says why", async () => {
  const commons = json({
    query: { pages: { 5: { imageinfo: [{ thumburl: "https://x/t", url: "https://x/a.svg" }] } } },
  });
  expect(await searchWith(json({ message: "未部署" }, 404), commons, openverse)).toEqual({
    provider: "free",
    allFailed: false,
    tencentIssue: "not_deployed",
    errors: ["腾讯搜图：未部署"],
    hits: [{ key: "openverse:1", thumb: "https://x/thumb", full: "https://x/full", title: "", source: "Openverse" }],
  });
});

test("fails only when every search failed", async () => {
  const broken = json({}, 500);
  expect(await searchWith(broken, broken, broken)).toMatchObject({ allFailed: true, tencentIssue: "other" });
  expect(await searchWith(broken, json({}), json({}))).toMatchObject({ allFailed: false, provider: "" });
});
