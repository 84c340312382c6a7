import type { Locator } from "playwright-core";
import { expect, test } from "vitest";
import { galleryPage } from "../support/galleryPage";

const page = galleryPage("tables");
const orders = () => page().getByRole("table", { name: "单据" });
const header = (table: Locator, name: string) => table.getByRole("columnheader", { name });
const widthOf = async (cell: Locator) => (await cell.boundingBox())?.width ?? 0;
const overflow = () =>
  orders().evaluate((table: HTMLElement) => table.offsetWidth - (table.parentElement?.clientWidth ?? 0));
const firstCode = () => orders().locator("tbody td").first().textContent();

/** Presses the right edge of a header cell, moves and lets go. */
async function drag(cell: Locator, px: number) {
  await cell.scrollIntoViewIfNeeded();
  const box = await cell.boundingBox();
  if (!box) throw new Error("The header cell is not drawn");
  const [x, y] = [box.x + box.width - 3, box.y + box.height / 2];
  await page().mouse.move(x, y);
  await page().mouse.down();
  await page().mouse.move(x + px, y, { steps: 4 });
  await page().mouse.up();
}

test("a dragged column keeps its width: in a redrawn table, beside a further column and after a new start", async () => {
  const code = header(orders(), "单据编号");
  const before = await widthOf(code);
  await drag(code, 40);
  const dragged = await widthOf(code);
  expect(dragged).toBeCloseTo(before + 40, 0);
  expect(await firstCode()).toBe("GD2612000001"); // the drag did not sort

  await page().getByRole("button", { name: "300 行" }).click();
  expect(await widthOf(code)).toBe(dragged);

  await page().getByRole("button", { name: "显示经手人" }).click();
  await expect.poll(() => widthOf(code)).toBeLessThan(dragged);
  expect(await widthOf(header(orders(), "经手人"))).toBeGreaterThan(50);
  await page().getByRole("button", { name: "隐藏经手人" }).click();
  // Widths are remembered to a tenth of a rem.
  const lost = async () => Math.abs((await widthOf(code)) - dragged);
  await expect.poll(lost).toBeLessThan(1.2);

  await page().reload();
  await expect.poll(lost).toBeLessThan(1.2);
});

test("only a drag keeps its click from the header", async () => {
  const project = header(orders(), "项目名称");
  const clicks = () => project.getAttribute("data-clicks");
  await project.evaluate((cell) => {
    cell.addEventListener("click", () =>
      cell.setAttribute("data-clicks", `${cell.getAttribute("data-clicks") ?? ""}+`),
    );
  });
  await drag(project, 40);
  expect(await clicks()).toBeNull();
  await drag(project, 1);
  expect(await clicks()).toBe("+");
});

test("a column cannot push the others below their minimum", async () => {
  await drag(header(orders(), "单据编号"), 3000);
  for (const name of ["客户单位", "项目名称", "操作"]) {
    expect(await widthOf(header(orders(), name)), name).toBeGreaterThanOrEqual(4.5 * 12 - 1);
  }
  expect(await overflow()).toBe(0);
});

test("a double click on the edge brings the built-in widths back", async () => {
  const lines = page().getByRole("table", { name: "明细" });
  const project = header(lines, "经营项目");
  const builtIn = await widthOf(project);
  await drag(project, -120);
  expect(await widthOf(project)).toBeCloseTo(builtIn - 120, 0);
  const box = await project.boundingBox();
  await page().mouse.dblclick((box?.x ?? 0) + (box?.width ?? 0) - 3, (box?.y ?? 0) + 8);
  expect(await widthOf(project)).toBe(builtIn);
});

test("an adjusted table follows its container and the interface scale", async () => {
  await drag(header(orders(), "单据编号"), 40);
  const before = await widthOf(orders());
  await page().addStyleTag({ content: "main { margin-right: 17px }" });
  await expect.poll(() => widthOf(orders())).toBeCloseTo(before - 17, 0);
  await page().getByRole("button", { name: "150%" }).click();
  await expect.poll(overflow).toBe(0);
});
