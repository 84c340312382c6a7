import { afterEach, expect, test, vi } from "vitest";
import { loadRegionData } from "./regionData";

afterEach(() => vi.unstubAllGlobals());

test("everybody shares one load, and a failed one is tried again", async () => {
  const table = { "86": { "110000": "北京市" } };
  const fetch = vi.fn().mockRejectedValueOnce(new TypeError("offline")).mockResolvedValue(Response.json(table));
  vi.stubGlobal("fetch", fetch);

  await expect(loadRegionData()).rejects.toThrow("offline");
  await expect(Promise.all([loadRegionData(), loadRegionData()])).resolves.toEqual([table, table]);
  expect(fetch).toHaveBeenCalledTimes(2);
});
