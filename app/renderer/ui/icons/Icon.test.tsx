/*
 * Renders Icon to static markup, without a DOM, and compares the whole drawing, not just its path.
 */
import { renderToStaticMarkup } from "react-dom/server";
import { expect, test } from "vitest";
import { Icon, type IconName } from "./Icon";

test("a name that this version does not know draws the list", () => {
  const unknown = renderToStaticMarkup(<Icon name={"hologram" as IconName} />);
  expect(unknown).toBe(renderToStaticMarkup(<Icon name="list" />));
});
