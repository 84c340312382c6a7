import { expect, test } from "vitest";
import { galleryPage } from "../support/galleryPage";

const page = galleryPage("bookingCards");

test("an expense is booked once, whatever becomes of its card", async () => {
  const place = page()
    .locator("div")
    .filter({ has: page().getByText("500 元以上被拒") })
    .last();
  const amount = place.getByLabel("金额（元）").last();
  const press = place.locator(".slip-foot .btn").first();
  const redraw = place.getByRole("button", { name: "重画" });
  const written = () => place.locator("output").last().innerText();

  await amount.fill("1,600.00");
  await press.click();
  expect(await press.innerText()).toBe("正在记账…");
  await redraw.click();
  expect(await press.isDisabled()).toBe(true);
  await expect.poll(() => press.innerText()).toBe("确认记账");
  expect([await amount.inputValue(), await written()]).toEqual(["1600", "写入：无"]);

  await amount.fill("1.2.3");
  expect(await press.isDisabled()).toBe(true);
  await amount.fill("326.5");
  await press.dblclick();
  await expect.poll(() => press.innerText()).toBe("已记账");
  await redraw.click();
  expect([await press.innerText(), await amount.inputValue(), await amount.isDisabled()]).toEqual([
    "已记账",
    "326.5",
    true,
  ]);
  expect(await written()).toBe("写入：326.5");
});

test("a payment is booked as it was corrected on its card, and not as it was read off the picture", async () => {
  const place = page()
    .locator("div")
    .filter({ has: page().getByText(/^入账：/) })
    .last();
  await place.getByRole("textbox", { name: "到账金额（元）" }).fill("30");
  await place.getByRole("radio", { name: /老王面馆/ }).check();
  await place.getByRole("button", { name: "确认收款" }).click();
  await place.getByText("入账：ord_3 30").waitFor();
});
