import type { ReactNode } from "react";
import { renderToStaticMarkup } from "react-dom/server";
import { expect, test } from "vitest";
import { Field } from "./Field";

const Picker = () => <input />;

/** The markup with the field's own identifier written as U. */
const markup = (children: ReactNode, notes: { hint?: string; error?: string } = {}) =>
  renderToStaticMarkup(
    <Field label="电话" {...notes}>
      {children}
    </Field>,
  ).replace(/(field|hint|error)-[^" ]+/g, "$1-U");

test("one input is bound to its label as it stands, with hint and error in this order", () => {
  expect(markup(<input />)).toBe('<div class="field"><label for="field-U">电话</label><input id="field-U"/></div>');
  expect(markup(<input id="tel" />)).toContain('<label for="tel">电话</label><input id="tel"/>');
  expect(markup([<input key="only" />])).toContain('<label for="field-U">电话</label><input id="field-U"/>');
  expect(markup(<input aria-describedby="old" />, { hint: "可不填", error: "号码太短" })).toContain(
    '<input aria-describedby="hint-U error-U" id="field-U" aria-invalid="true"/><small',
  );
});

test("several children, or a component that labels itself, become a named group", () => {
  const withButton = markup(
    <>
      <b>+86</b>
      <span>
        <select />
      </span>
      <textarea />
    </>,
  );
  expect(withButton).toContain(
    '<label for="field-U">电话</label><b>+86</b><span><select id="field-U"></select></span>',
  );
  expect(withButton).toContain("<textarea></textarea>");
  expect(markup(<Picker />)).toContain('<label>电话</label><div role="group" aria-label="电话"><input/></div>');
});

test("an empty place beside the input already makes a group, so that filling it does not rebuild the input", () => {
  const place = (content: ReactNode) => markup([<input key="input" />, content]);
  expect(place(null)).toContain('<div role="group" aria-label="电话"><input id="field-U"/></div>');
  expect(place(<i key="more" />)).toContain('<div role="group" aria-label="电话"><input id="field-U"/><i></i></div>');
});
