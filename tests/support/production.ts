/** Builds as for the shop: a test run sets the environment so that a build would carry the development tools. */
export async function forProduction<Result>(build: () => Promise<Result>) {
  const before = process.env.NODE_ENV ?? "test";
  process.env.NODE_ENV = "production";
  try {
    return await build();
  } finally {
    process.env.NODE_ENV = before;
  }
}
