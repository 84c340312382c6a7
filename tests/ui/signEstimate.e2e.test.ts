import { expect, test } from "vitest";
import { galleryPage } from "../support/galleryPage";

const page = galleryPage("signEstimate");

test("a sign that nobody has looked at gets its price from what the user fills in", async () => {
  const card = page().locator(".slip", { hasText: "以下工艺需要你手动选择" }).first();
  const quote = card.getByRole("button", { name: "带入报价单" });
  const missing = card.locator(".verdict");
  expect(await missing.textContent()).toBe("补全：门头宽 × 高、字的工艺");

  await card.getByRole("textbox", { name: "门头宽（米）" }).fill("6");
  await card.getByRole("textbox", { name: "门头高（米）" }).fill("1.2");
  await card.getByRole("combobox", { name: "字工艺" }).selectOption("不锈钢字");
  expect(await missing.textContent()).toBe("补全：字高、字数");
  expect([await quote.isDisabled(), await card.getByText("建议报").count()]).toEqual([true, 0]);

  await card.getByRole("textbox", { name: "字高（厘米）" }).fill("60");
  await card.getByRole("textbox", { name: "字数" }).fill("9");
  expect(await card.locator("tfoot").textContent()).toBe("合计区间（建议报 ¥4650）¥3167 ~ ¥6134");
  expect([await quote.isDisabled(), await missing.count()]).toEqual([false, 0]);
});
