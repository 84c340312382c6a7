/*
 * Tests the exports with the service, the workbook and the saving of files mocked. Before each
 * test the mocks are set to succeed, and a test overrides just the answer it is about. The run
 * helper turns plain counts into the arguments of exportSessions, so each test reads as scope and
 * numbers.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { SessionSummary } from "../../../cloud/ai/harnessSessions";
import { CloudError } from "../../../cloud/cloudError";
import { exportArchive, exportFailure, exportSessions } from "./sessionExport";

/**
 * vitest moves vi.mock above the imports, so the object that the factories return has to be
 * hoisted as well. One object serves all three modules, which take their functions from it by
 * name.
 */
const calls = vi.hoisted(() => ({
  fetchHarnessSession: vi.fn(),
  listHarnessSessions: vi.fn(),
  exportHarnessSessionsCsv: vi.fn(),
  exportWorkbook: vi.fn(),
  saveOrShareFile: vi.fn(),
}));
vi.mock("../../../cloud/ai/harness", () => calls);
vi.mock("../../../documents/exportWorkbook", () => calls);
vi.mock("../../../local/files", () => calls);

/**
 * The id doubles as updatedAt, so a higher number is newer and comes first in a sorted selection.
 */
const summary = (id: number): SessionSummary => ({
  id: `s${id}`,
  title: `对话 ${id}`,
  createdAt: 0,
  updatedAt: id,
  messageCount: 1,
  summary: "",
});
const sessions = (count: number) => Array.from({ length: count }, (_, index) => summary(index));
const toast = vi.fn();

const run = (scope: "page" | "selected" | "all", { ticked = 0, total = 0, page = 0 }) =>
  exportSessions(
    {
      scope,
      page: sessions(page),
      query: "",
      total,
      selection: {
        scope: { shopId: "", userId: "" },
        sessions: new Map(sessions(ticked).map((each) => [each.id, each])),
      },
    },
    toast,
  );

// Sets the defaults anew, since a test may have replaced them for good with mockResolvedValue.
beforeEach(() => {
  vi.clearAllMocks();
  calls.exportWorkbook.mockResolvedValue(true);
  calls.saveOrShareFile.mockResolvedValue(true);
  calls.fetchHarnessSession.mockImplementation(async (id: string) => ({ ...summary(0), id, transcript: [] }));
  // Six pages of 20 make the 120 of the test below. The page number in the ids keeps the pages
  // from repeating each other.
  calls.listHarnessSessions.mockImplementation(async ({ page }: { page: number }) => ({
    sessions: sessions(20).map((each) => ({ ...each, id: `${page}-${each.id}` })),
    hasMore: page < 6,
  }));
});

test("a conversation that is gone is left out and named, one that cannot be fetched ends the export", async () => {
  // The first fetch is for s2, the newest of s0 to s2, which is why summary(2) comes back as gone.
  calls.fetchHarnessSession.mockResolvedValueOnce(null);
  expect(await run("selected", { ticked: 3 })).toEqual([summary(2)]);
  expect(toast).toHaveBeenLastCalledWith(
    "已导出勾选 2 条会话（跳过 1 条已过期）（已选 3 条，最多导出 50 条）",
    "success",
  );
  // Forgets the workbook of the first run, so that the last check speaks of the failed one alone.
  calls.exportWorkbook.mockClear();
  calls.fetchHarnessSession.mockRejectedValueOnce(new CloudError(0, "network", "连不上服务器"));
  await expect(run("selected", { ticked: 3 })).rejects.toThrow("连不上服务器");
  expect(calls.exportWorkbook).not.toHaveBeenCalled();
});

test("of many conversations the first fifty are exported", async () => {
  await run("all", { total: 120 });
  // Two pages give 40, short of 50; the third gives 60 and ends the paging.
  expect(calls.listHarnessSessions).toHaveBeenCalledTimes(3);
  expect(toast).toHaveBeenLastCalledWith("已导出 50 条会话（共 120 条，最多导出 50 条）", "success");
  calls.listHarnessSessions.mockResolvedValueOnce(null);
  expect(exportFailure(await run("all", { total: 1 }).catch((error) => error))).toBe("会话记录读取失败，请稍后再试");
});

test("nothing is called exported that the user did not save", async () => {
  calls.exportWorkbook.mockResolvedValue(false);
  calls.saveOrShareFile.mockResolvedValue(false);
  calls.exportHarnessSessionsCsv.mockResolvedValue("标题\n");
  await run("page", { page: 1 });
  await exportArchive(7, toast);
  expect(toast).not.toHaveBeenCalled();
  // U+FEFF is EF BB BF in UTF-8. The bytes are compared because decoding to text can swallow the
  // mark.
  const [file] = calls.saveOrShareFile.mock.calls[0] as [Blob];
  expect([...new Uint8Array(await file.arrayBuffer())].slice(0, 3)).toEqual([0xef, 0xbb, 0xbf]);
});
