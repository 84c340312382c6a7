/*
 * Checks which capabilities a user ends up with and how they are put into words. Both results come
 * from the same rules for staff, so each case tests them side by side on one user.
 */
import { describe, expect, test } from "vitest";
import { describeCaps, resolveUserCaps, STAFF_GRANTABLE_CAPS } from "./permissions";
import type { User } from "./records/user";
import { CAP_KEYS } from "./vocabulary";

/**
 * Keep the order of the defaults in the code: the comparison below is between arrays, and the text
 * names the first two.
 */
const DEFAULTS = ["viewIncomes", "viewInvoices", "viewCustomers"];
const DEFAULTS_TEXT = "其他收入、开票台账 等 3 项";

describe("what a user may do", () => {
  test.each<[string, Pick<User, "role" | "caps">, readonly string[], string]>([
    ["an owner holds everything", { role: "owner", caps: ["viewReports"] }, CAP_KEYS, "全部权限"],
    ["staff without a list hold the defaults", { role: "staff" }, DEFAULTS, DEFAULTS_TEXT],
    ["an empty list means the defaults", { role: "staff", caps: [] }, DEFAULTS, DEFAULTS_TEXT],
    ["one capability", { role: "staff", caps: ["viewReports"] }, ["viewReports"], "统计报表"],
    ["a key of another version", { role: "staff", caps: ["viewMoon"] }, ["viewMoon"], "viewMoon"],
    [
      "staff never run accounts and settings",
      { role: "staff", caps: ["manageUsers", "viewCost", "manageSettings"] },
      ["viewCost"],
      "成本与进货价",
    ],
    [
      "nor does asking for that alone leave them nothing",
      { role: "staff", caps: ["manageUsers"] },
      DEFAULTS,
      DEFAULTS_TEXT,
    ],
  ])("%s", (_case, user, caps, text) => {
    expect([...resolveUserCaps(user)]).toEqual(caps);
    // More than two labels are cut to two and a count; a key without a label stands for itself.
    expect(describeCaps(user).text).toBe(text);
  });

  test("nobody signed in may do nothing", () => {
    expect(resolveUserCaps(null).size).toBe(0);
  });

  test("the owner can grant all but the two of his own", () => {
    // Twenty capabilities less the owner's two; a new one changes this number.
    expect(STAFF_GRANTABLE_CAPS).toHaveLength(18);
    expect(describeCaps({ role: "staff" }).full).toBe("其他收入、开票台账、客户档案（查看）");
  });
});
