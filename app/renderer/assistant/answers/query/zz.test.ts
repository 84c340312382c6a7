/*
 * Prints the query spec that each question about today's money is read into, or null where the
 * answer carries none; it compares nothing, so it passes unless a call throws.
 */
import { test } from "vitest";
import { readSentence } from "../../../core/reading/readSentence";
import { user } from "../../../core/records/samples/user";
import { shopWords } from "../shopWords";
import { answerFromRecords } from "./localAnswer";
import { DATA, NOW } from "./sampleLedger";
/**
 * `can` grants whatever is asked, so a null below does not come from a refused right.
 */
const owner = { user: user({ role: "owner" }), can: () => true, canWrite: true, areProfitsMasked: false };
test("x", () => {
  for (const q of ["今天出账多少", "今天花了多少钱", "今天现金支出多少", "今天付出去多少钱","今天收的现金和退的现金","今天现金进出","今天现金收了多少退了多少", "今天现金流水"])
    console.log(q, JSON.stringify((answerFromRecords(readSentence(q, shopWords(DATA), NOW), DATA, owner) as any)?.spec ?? null));
});
