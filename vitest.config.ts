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

export default defineConfig({
  test: {
    projects: [
      { test: { ...patient, name: "unit", include: ["app/**/*.test.{ts,tsx}", "tools/**/*.test.ts"] } },
      {
        // In the window's own engine; each file opens its own browser.
        test: {
          ...patient,
          name: "e2e",
          // A notice stands for 2.6 s: a busy computer may once look for it too late. What fails twice is broken.
          retry: 1,
          include: ["tests/**/*.e2e.test.ts"],
          exclude: ["tests/ui/**"],
          globalSetup: "tests/support/buildEditions.ts",
        },
      },
      {
        // The UI kit alone, in its gallery: needs no edition.
        test: {
          ...patient,
          name: "ui",
          include: ["tests/ui/*.e2e.test.ts"],
          globalSetup: "tests/support/gallerySetup.ts",
        },
      },
    ],
  },
});
