/*
 * Runs the offered questions against staff with few or no extra rights, to show which right turns
 * a refusal into an offer. Repeated questions differ only in their rights, so each such pair pins
 * down what is needed.
 */
import { expect, test } from "vitest";
import { resolveUserCaps } from "../../core/permissions";
import type { Asker } from "../answers/askOptions";
import { localHelpAnswer } from "../answers/help/localHelp";
import { isWorthOffering } from "./offeredQuestions";

/**
 * The rights go through resolveUserCaps as for a real user, so an empty list still leaves whatever
 * the staff role itself grants.
 */
const askerWith = (...caps: string[]): Asker => {
  const user = { role: "staff" as const, caps };
  const rights = resolveUserCaps(user);
  return { user: user as Asker["user"], can: (cap) => rights.has(cap), canWrite: true, areProfitsMasked: true };
};

test.each([
  ["怎么收款、登记客人付的欠款？", [], true],
  ["怎么改我自己的登录密码？", [], true],
  ["怎么备份账目？", [], false],
  ["怎么退款？", [], false],
  ["怎么建客户档案、新增客户？", [], false],
  ["怎么建客户档案、新增客户？", ["viewCustomers", "manageCustomers"], true],
  ["本月未结的单据", [], false],
  ["本月未结的单据", ["viewReceivables"], true],
  ["今天收了多少钱", ["viewRevenue"], false],
  ["今天收了多少钱", ["viewRevenue", "viewAccounts"], true],
  ["做一张1.2米×2.4米KT板", [], true],
  ["记一笔买相纸500元", [], false],
  ["记一笔买相纸500元", ["viewExpenses"], true],
])("%s is offered to staff with %j: %s", (question, caps, isOffered) => {
  expect(isWorthOffering(question, askerWith(...caps))).toBe(isOffered);
});

test("a task of the manual is told in its own steps", () => {
  expect(localHelpAnswer("怎么对账、把对账单发给客户？", "orders")).toMatchObject({ route: "receivables" });
});
