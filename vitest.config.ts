import { defineConfig } from "vitest/config";

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: "unit",
          include: ["app/**/*.test.{ts,tsx}", "tools/**/*.test.ts"],
          environment: "node",
        },
      },
      {
        // In the window's own engine; each file opens its own browser.
        test: {
          name: "e2e",
          include: ["tests/**/*.e2e.test.ts"],
          exclude: ["tests/ui/**"],
          environment: "node",
          globalSetup: "tests/support/buildEditions.ts",
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
      {
        // The UI kit alone, in its gallery: needs no edition.
        test: {
          name: "ui",
          include: ["tests/ui/*.e2e.test.ts"],
          environment: "node",
          globalSetup: "tests/support/gallerySetup.ts",
          testTimeout: 30_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
});
