import { expect, test } from "vitest";
import { galleryPage } from "../support/galleryPage";

const page = galleryPage("address");
const reports = () => page().getByRole("list", { name: "最近的回报" }).getByRole("listitem").allTextContents();

test("the choices lead from the province to the street, and every report pairs the address with its own text", async () => {
  const district = page().getByLabel("区县", { exact: true });
  await page().getByLabel("省份").selectOption("北京市");
  await expect.poll(() => district.isEnabled()).toBe(true);
  await district.selectOption("朝阳区");
  await page().getByLabel("详细地址", { exact: true }).pressSequentially("路8");

  expect((await reports()).slice(-2)).toEqual(["路8 → 北京市朝阳区路8", "路8 → 北京市朝阳区路8"]);
  expect(await reports()).toContain("路 → 北京市朝阳区路");

  await page().getByLabel("省份").selectOption("广东省");
  await expect.poll(() => district.isDisabled()).toBe(true);
  await page().getByLabel("城市").selectOption("东莞市");
  expect(await district.locator("option").allTextContents()).toEqual(["该市没有区县，直接填详细地址"]);
});

test("without the list of divisions the address is one free line", async () => {
  await page().route(/divisions/, (route) => route.abort());
  await page().reload();
  await page().getByLabel("门店详细地址").fill("北京市朝阳区人民路 88 号");
  expect(await page().getByLabel("省份").count()).toBe(0);
  expect((await reports()).at(-1)).toContain("→ 北京市朝阳区人民路 88 号");
});
