import { normalize } from "node:path";
import { expect, test } from "vitest";
import { EDITIONS } from "../edition/editions";
import { dataFolder, drawsWithoutGraphicsCard, readEdition } from "./edition";

test("a package without an identity is the cloud edition", () => {
  expect(readEdition("/nowhere")).toEqual(EDITIONS.cloud);
});

test.each([
  ["an installed cloud edition", EDITIONS.cloud, undefined, "/app-data/Corvane联网版"],
  ["an identity without a folder name", { ...EDITIONS.free, userDataName: "" }, "", "/app-data/Corvane联网版"],
  ["a portable cloud edition", EDITIONS.cloud, "/stick", "/stick/data"],
  ["a portable local edition", EDITIONS.free, "/stick", "/stick/data-free"],
  ["a portable local edition without a name", { ...EDITIONS.free, edition: "" }, "/stick", "/stick/data-local"],
])("%s keeps its data in its own folder", (_case, edition, portable, folder) => {
  expect(dataFolder(edition, portable, "/app-data")).toBe(normalize(folder));
});

test.each([
  ["6.0.6002", false],
  ["6.1.7601", true],
  ["6.2.9200", true],
  ["6.3.9600", true],
  ["10.0.19045", false],
])("Windows release %s draws without the graphics card: %s", (release, expected) => {
  expect(drawsWithoutGraphicsCard(release)).toBe(expected);
});
