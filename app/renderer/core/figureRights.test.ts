import { expect, test } from "vitest";
import { readableQuote } from "./figureRights";
import { quote } from "./records/samples/quote";

test("a tender's firm keeps its account from whoever does not look after tenders, on paper and in files", () => {
  const issuer = { subjectId: "s", name: "蓝天图文", legalName: "", creditCode: "", address: "", phone: "" };
  const full = quote({ issuer: { ...issuer, legalPerson: "", bankName: "工行", bankAccount: "6222 0000 1234" } });
  expect(readableQuote(full, () => false).issuer).toMatchObject({ bankName: "工行", bankAccount: "**** **** 1234" });
  expect(readableQuote(full, (cap) => cap === "manageBidDocs")).toBe(full);
});
