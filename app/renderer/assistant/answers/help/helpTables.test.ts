/*
 * Holds the help texts against the source of the screens, so that a renamed button or a removed
 * page fails here. The source is read as plain text and never run: each page is joined with what
 * it imports, and labels are sought in the result by pattern. Labels and hints must stand on their
 * own page, while names in 「」 may stand on any page or in the frame.
 */
import { readFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { expect, test } from "vitest";
import { PAGE_TITLES, type PageKey } from "../../../core/pageTitles";
import { COLLOQUIAL_WORDS } from "./colloquialWords.data";
import { LOCAL_FAQ } from "./faq.data";
import { PAGE_MANUAL } from "./pageManual";
import { HELP_QA } from "./questions.data";
import { HELP_TOPICS } from "./topics.data";

const pages = import.meta.glob("../../../pages/**/*.page.tsx");
const sources = import.meta.glob("../../../**/*.{ts,tsx}");
const known = new Set(Object.keys(sources));
const fileOf = (path: string) => readFileSync(join(import.meta.dirname, path), "utf8");

/** The code that a page is drawn by: its file and all that it imports. */
function codeOf(path: string, seen = new Set<string>()): string {
  // Shared by the whole descent, so a file counts once for each page and imports in a circle come
  // to an end.
  if (seen.has(path)) return "";
  seen.add(path);
  const code = fileOf(path);
  // Only paths that begin with a dot are followed; packages are left out.
  const imports = [...code.matchAll(/(?:from|import\()\s*"(\.[^"]+)"/g)].flatMap(([, to = ""]) => {
    const target = join(dirname(path), to);
    // The assistant speaks of the pages; its own texts prove nothing.
    return [`${target}.ts`, `${target}.tsx`].filter((file) => known.has(file) && !file.includes("/assistant/"));
  });
  return [code, ...imports.map((file) => codeOf(file, seen))].join("\n");
}

/**
 * "../../../pages/a/orders.page.tsx" gets the key "orders", which has to equal the PageKey.
 */
const pageCode = new Map(
  Object.keys(pages).map((path) => [path.replace(/.*\/|\.page\.tsx/g, ""), codeOf(path)] as const),
);
const wholeFrame = codeOf("../../../shell/AppRoot.tsx");
const allCode = [...pageCode.values(), wholeFrame].join("\n");

/**
 * Without this a label with "(" or "?" would be read as a pattern.
 */
const escaped = (text: string) => text.replace(/[$()*+.?[\\\]^{|}]/g, "\\$&");
/** Whether the code shows exactly this text, and not merely a longer one that holds it. */
const shows = (code: string, label: string) => new RegExp(`["\`>}\n]\\s*${escaped(label)}\\s*["\`<{\n]`).test(code);

const namesIn = (text: string) => [...text.matchAll(/[「『]([^「」『』]+)[」』]/g)].map(([, name = ""]) => name);

test("every button and field of the manual stands on its page", () => {
  const gone = PAGE_MANUAL.flatMap(({ route, buttons, fields }) => {
    // A route without a page file gives empty code, so all its labels are reported.
    const code = pageCode.get(route) ?? "";
    const labels = [...buttons, ...fields.map((field) => field.split("：")[0] ?? "")];
    return labels.filter((label) => !shows(code, label)).map((label) => `${route}: ${label}`);
  });
  expect(gone).toEqual([]);
});

test("an answer points only at what its page shows", () => {
  const pointed = [
    ...PAGE_MANUAL.flatMap(({ tasks }) => tasks),
    ...HELP_QA,
    ...LOCAL_FAQ.map(({ page, hint }) => ({ route: page, hint })),
  ];
  // An entry without a hint passes, but a hint without a page fails, as nothing can show it.
  const gone = pointed.filter(({ route = "", hint }) => hint && !shows(pageCode.get(route) ?? "", hint));
  expect(gone).toEqual([]);
});

test("what a text of the help names is called so on the screen", () => {
  const texts = [
    ...PAGE_MANUAL.flatMap(({ canDo, limits, tasks }) => [...canDo, ...limits, ...tasks.flatMap(({ steps }) => steps)]),
    ...LOCAL_FAQ.map(({ answer }) => answer),
    ...HELP_TOPICS.flatMap(({ points }) => points),
    ...HELP_QA.map(({ a }) => a),
  ];
  const names = new Set(texts.flatMap(namesIn));
  expect([...names].filter((name) => !shows(allCode, name))).toEqual([]);
});

test("every page that the help sends people to exists", () => {
  const routes = [
    ...PAGE_MANUAL.flatMap(({ route, tasks }) => [route, ...tasks.map((task) => task.route)]),
    ...LOCAL_FAQ.map(({ page }) => page),
    ...HELP_TOPICS.flatMap(({ routes = [] }) => routes),
    ...HELP_QA.map(({ route }) => route),
    ...(Object.keys(COLLOQUIAL_WORDS) as PageKey[]),
  ];
  // A missing route is allowed; a given one needs both a title and a page file.
  expect(routes.filter((route) => route && !(route in PAGE_TITLES && pageCode.has(route)))).toEqual([]);
});
