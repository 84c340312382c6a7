import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { newComputer, prepareWindow } from "../../../tests/support/device";
import type { CloudIdentity } from "../core/records/sync";

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date(2025, 5, 8, 9, 30) });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

describe("document codes without the service", () => {
  const DAY = "2025-06-01";
  const nothingTaken = () => false;

  async function openWindow(computer = newComputer()) {
    prepareWindow("http://127.0.0.1:9/api", computer);
    const { setDeviceTag } = await import("./session");
    setDeviceTag("X7K");
    return import("./offlineCodes");
  }

  test("go on from the last number seen, for each prefix and day", async () => {
    const { makeOfflineCode, recordServerSeq } = await openWindow();
    const next = (prefix = "GD", date = DAY) => makeOfflineCode(prefix, date, nothingTaken);
    expect([await next(), await next(), await next("BJ"), await next("GD", "2025-06-02")]).toEqual([
      "GD2506010001-X7K",
      "GD2506010002-X7K",
      "BJ2506010001-X7K",
      "GD2506020001-X7K",
    ]);
    recordServerSeq("GD", DAY, 37);
    for (const ignored of [0, -5, 12, Number.NaN]) recordServerSeq("GD", DAY, ignored);
    expect(await next()).toBe("GD2506010038-X7K");
    recordServerSeq("GD", DAY, 9_999);
    expect(await next()).toBe("GD25060110000-X7K");
  });

  test("skip those that a record already carries", async () => {
    const { makeOfflineCode } = await openWindow();
    const taken = ["GD2506010001-X7K", "GD2506010002-X7K"];
    expect(await makeOfflineCode("GD", DAY, (code) => taken.includes(code))).toBe("GD2506010003-X7K");
  });

  test("are not given again once another shop was open, though no record here carries them", async () => {
    const { clearOfflineSeq, makeOfflineCode } = await openWindow();
    const { setShopId } = await import("./session");
    const { resetShopCache } = await import("./shopCache");
    const codes: string[] = [];
    for (const shop of ["s1", "s2", "s1"]) {
      setShopId(shop);
      clearOfflineSeq();
      await resetShopCache(shop);
      codes.push(await makeOfflineCode("GD", DAY, nothingTaken));
    }
    expect(codes).toEqual(["GD2506010001-X7K", "GD2506010001-X7K", "GD2506010002-X7K"]);
  });

  test("are not given again when the computer goes down before it has kept its small texts", async () => {
    const computer = newComputer();
    const first = await openWindow(computer);
    expect(await first.makeOfflineCode("GD", DAY, nothingTaken)).toBe("GD2506010001-X7K");
    const { makeOfflineCode } = await openWindow({ ...newComputer(), databases: computer.databases });
    expect(await makeOfflineCode("GD", DAY, nothingTaken)).toBe("GD2506010002-X7K");
  });
});

describe("the offline vault", () => {
  const OWNER: CloudIdentity = {
    userId: "u1",
    displayName: "陈店长",
    email: null,
    phone: "13800000001",
    role: "owner",
    caps: [],
    shopId: "s1",
    shopName: "晨光图文",
  };

  async function openWindow(computer = newComputer()) {
    prepareWindow("http://127.0.0.1:9/api", computer);
    const vault = await import("./offlineVault");
    const setUp = async (code: string) => {
      const { displayName: name, email: _, phone: __, ...identity } = OWNER;
      return vault.writeOfflineVault(
        await vault.createOfflineVault({ ...identity, name, lastVerifiedAt: "2025-06-01 09:30:00" }, code),
      );
    };
    return { ...vault, setUp };
  }

  test("opens with its code, and with no other", async () => {
    const { readOfflineVault, setUp, verifyVaultPin } = await openWindow();
    expect(await setUp("123456")).toBe(true);
    const vault = await readOfflineVault();
    if (!vault) throw new Error("no vault");
    expect(Object.keys(vault)[0]).toBe("version");
    expect([vault.pinSalt, vault.pinHash].map((text) => text.length)).toEqual([32, 64]);
    const codes = ["123456", "123457", "１２３４５６", "12345", ""];
    expect(await Promise.all(codes.map((code) => verifyVaultPin(vault, code)))).toEqual([
      true,
      false,
      false,
      false,
      false,
    ]);
  });

  test.each([
    "",
    "x",
    "[]",
    '{"version":2,"userId":"u","pinHash":"h","pinSalt":"s"}',
    '{"version":1,"userId":"u","pinHash":"h"}',
  ])("a stored text %j is no vault", async (text) => {
    const computer = newComputer();
    computer.device.write("velmora.cloud.vault", text);
    const { readOfflineVault } = await openWindow(computer);
    expect(await readOfflineVault()).toBeNull();
  });

  test("lies with the desktop host where there is one", async () => {
    let kept = "";
    const { readOfflineVault, setUp } = await openWindow();
    const bridge = {
      readVault: async () => kept,
      writeVault: async (text: string) => {
        kept = text;
        return true;
      },
    };
    Object.assign(window, { velmoraDesktop: bridge });
    await setUp("123456");
    expect([JSON.parse(kept).userId, (await readOfflineVault())?.name]).toEqual(["u1", "陈店长"]);
    kept = "";
    expect(await readOfflineVault()).toBeNull();
  });

  test("follows its own user, and is cleared when somebody else signs in", async () => {
    const { readOfflineVault, renewOfflineVault, setUp, verifyVaultPin } = await openWindow();
    expect(await renewOfflineVault(OWNER)).toMatchObject({ hasOfflineVault: false, vaultNeedsSetup: true });
    await setUp("123456");

    const moved = { ...OWNER, shopId: "s2", shopName: "高新店" };
    const offlineLastSync = "2025-06-08 09:30:00";
    expect(await renewOfflineVault(moved)).toEqual({ hasOfflineVault: true, vaultNeedsSetup: false, offlineLastSync });
    const vault = await readOfflineVault();
    expect(vault).toMatchObject({ shopId: "s2", shopName: "高新店", lastVerifiedAt: offlineLastSync });
    expect(vault && (await verifyVaultPin(vault, "123456"))).toBe(true);

    const clerk: CloudIdentity = { ...OWNER, userId: "u2", role: "staff" };
    expect(await renewOfflineVault(clerk)).toMatchObject({ hasOfflineVault: false, vaultNeedsSetup: true });
    expect(await readOfflineVault()).toBeNull();
  });

  test.each([
    ["2025-06-01 09:30:00", 7, true],
    ["2025-06-01 09:29:59", 7, false],
    ["2025-06-08 09:30:00", 0, false],
    ["未知", 7, false],
  ])("verified at %s, with %i days: writing is allowed %s", async (lastVerifiedAt, days, isAllowed) => {
    const { isOfflineWriteAllowed, readOfflineVault, setUp } = await openWindow();
    await setUp("123456");
    const vault = await readOfflineVault();
    expect(vault && isOfflineWriteAllowed({ ...vault, lastVerifiedAt }, days)).toBe(isAllowed);
  });
});
