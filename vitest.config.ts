import { defineConfig } from "vitest/config";

// A busy computer takes its time: the limits only end what has come to a stop.
const patient = {
  environment: "node",
  testTimeout: 60_000,
  hookTimeout: 60_000,
  expect: { poll: { timeout: 30_000 } },
  // The clock of the shops: until 8 in the morning their day is not yet that of UTC.
  env: { TZ: "Asia/Shanghai" },
} as const;

/** In the window's own engine. A busy computer may once look too late for what passes. What fails twice is broken. */
const inWindow = { ...patient, retry: 1 };

export default defineConfig({
  test: {
    projects: [
      { test: { ...patient, name: "unit", include: ["app/**/*.test.{ts,tsx}", "tools/**/*.test.ts"] } },
      {
        // Each file opens its own browser.
        test: {
          ...inWindow,
          name: "e2e",
          include: ["tests/**/*.e2e.test.ts"],
          exclude: ["tests/ui/**"],
          globalSetup: "tests/support/buildEditions.ts",
        },
      },
      {
        // The UI kit alone, in its gallery: needs no edition.
        test: {
          ...inWindow,
          name: "ui",
          include: ["tests/ui/*.e2e.test.ts"],
          globalSetup: "tests/support/gallerySetup.ts",
        },
      },
    ],
  },
});
