import { expect, test } from "vitest";
import { galleryPage } from "../support/galleryPage";

const page = galleryPage("files");
const files = () => page().getByTestId("files").innerText();

test("files are dropped or chosen, one where one is asked for, and the same one again", async () => {
  const drop = (zone: number, ...names: string[]) =>
    page().evaluate(
      ([zone, names]) => {
        const dataTransfer = new DataTransfer();
        for (const name of names) dataTransfer.items.add(new File(["x"], name));
        const event = new DragEvent("drop", { dataTransfer, bubbles: true, cancelable: true });
        document.querySelectorAll(".file-zone")[zone]?.dispatchEvent(event);
        return event.defaultPrevented;
      },
      [zone, names] as const,
    );
  expect(await drop(0, "图纸.pdf", "封面.jpg")).toBe(true);
  expect(await files()).toBe("图纸.pdf、封面.jpg");
  await drop(1, "旧账.xlsx", "旧账2.xlsx");
  expect(await files()).toBe("旧账.xlsx");

  const choose = () =>
    page()
      .locator("input[type=file]")
      .last()
      .setInputFiles({ name: "账本.csv", mimeType: "text/csv", buffer: Buffer.from("a,b") });
  await choose();
  expect(await files()).toBe("账本.csv");
  await drop(0, "图纸.pdf");
  await choose();
  expect(await files()).toBe("账本.csv");
});

test("a question takes one answer while its work runs, and neither Escape nor its buttons end it", async () => {
  await page().getByRole("button", { name: "开始导入" }).click();
  const dialog = page().getByRole("dialog");
  await dialog.getByRole("button", { name: "开始导入" }).dblclick();
  expect(await dialog.getByRole("button", { name: "正在导入…" }).isDisabled()).toBe(true);
  await page().keyboard.press("Escape");
  expect(await dialog.count()).toBe(1);
  await dialog.waitFor({ state: "detached" });
  expect(await page().getByTestId("imports").innerText()).toBe("1");
});
