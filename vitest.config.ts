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
    ],
  },
});
