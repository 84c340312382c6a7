import type { Page } from "playwright-core";

// Steps in the open dialog, whatever the page behind it holds.

export const press = (page: Page, name: string) =>
  page.getByRole("dialog").getByRole("button", { name, exact: true }).click();

export const fill = (page: Page, label: string, text: string) =>
  page.getByRole("dialog").getByRole("textbox", { name: label, exact: true }).fill(text);
