import { expect, test } from "vitest";
import { DEMO_ACCOUNTS } from "./seed";
import { serviceForTest, signIn } from "./testClient";

const OFFERS = ["彩色打印，A4", "彩色打印，A3", "胶装", "名片"].map((name) => ({ id: name, name, price: 2 }));

test("drafts are made of what is sent", async () => {
  const ask = await signIn(await serviceForTest(), DEMO_ACCOUNTS.neighbour);
  const answer = async (task: string, question: object) => (await ask(`POST /ai/${task}`, question)).body;
  const order = await answer("order", { question: "彩色打印5张，胶装", products: OFFERS });
  expect(order.picks).toEqual([
    { productId: "彩色打印，A4", qty: 1 },
    { productId: "胶装", qty: 1 },
  ]);
  const previous = ["胶装", "名片"].map((productId) => ({ productId, qty: 7 }));
  const quote = await answer("quote", { question: "去掉胶装，便宜一点", candidates: OFFERS, previous });
  expect(quote.picks).toEqual([{ productId: "名片", qty: 7 }]);
  const categories = ["房租", "水电费"];
  expect(await answer("record", { question: "水电1,200元", categories })).toMatchObject({
    amount: 1200,
    category: "水电费",
  });
  expect(await answer("record", { question: "3月5日交房租3500", categories })).toEqual({
    category: "房租",
    source: "ai",
  });
  expect((await answer("brief", { date: "2026-03-09", orders: 3 })).text).toContain("开单 3 张");
});
