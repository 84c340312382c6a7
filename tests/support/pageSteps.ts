import type { Page } from "playwright-core";

export const press = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();

/** The row of the page's list that holds the text. */
export const rowOf = (page: Page, text: string) => page.locator(".records > tbody > tr", { hasText: text });
