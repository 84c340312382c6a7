import { expect, test } from "vitest";
import { contentPolicy } from "./contentPolicy";

test.each([
  ["no address", "", ""],
  ["a service on the network", "http://192.168.1.5:8080/api", ""],
  ["a host that only begins like this computer", "http://127.0.0.1.example.com/api", ""],
  ["a service on this computer", "http://127.0.0.1:8080/api", " http://127.0.0.1:8080 ws://127.0.0.1:8080"],
])("a build for %s reaches nothing else without encryption", (_case, apiBase, added) => {
  const directives = contentPolicy(apiBase).split("; ");
  expect(directives).toContain(`connect-src 'self' https: wss:${added}`);
  expect(directives).toContain(`img-src 'self' data: blob: https:${added}`);
});
