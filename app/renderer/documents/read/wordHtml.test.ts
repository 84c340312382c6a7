import { expect, test } from "vitest";
import { htmlToPlainText, readHtmlTables } from "./wordHtml";

test.each([
  ["<h1>报价</h1><ul><li>名片 10 盒</li><li>海报 2 张</li></ul>", "报价\n 名片 10 盒\n 海报 2 张"],
  ["<ul><li>名片<ul><li>双面</li></ul></li></ul>", "名片\n 双面"],
  ["<p>一<br />二</P><p>三</p>", "一\n二\n 三"],
  ["&lt;b&gt; &amp;lt; &copy; &#x4E2D;&#20013;&#0;&#1114112;&nbsp;&QUOT;", '<b> &lt; &copy; 中中 "'],
  ["<p>一</p><p></p><p></p><p></p><p>二</p>", "一\n\n 二"],
])("%s reads as %j", (html, text) => {
  expect(htmlToPlainText(html)).toBe(text);
});

test("merged cells keep their reach, and rows without cells are left out", () => {
  const row = (cells: string) => `<tr>${cells}</tr>`;
  const head = row(`<th colspan="2"><p>项目</p></th><td ROWSPAN = '3'>金额</td><td colspan=2>无引号</td>`);
  const html = `<table>${row("")}${head}${row("<td>名片</td>")}</table><p>一</p><table></table>`;
  expect(readHtmlTables(html)).toEqual([
    {
      rows: [["项目", "金额", "无引号"], ["名片"]],
      confidence: 0.9,
      spans: [
        { row: 0, col: 0, rowSpan: 1, colSpan: 2 },
        { row: 0, col: 2, rowSpan: 3, colSpan: 1 },
      ],
    },
  ]);
});
