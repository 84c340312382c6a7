/** A quote-like paper of 60 rows with a red table head and a blue footer, so that a picture of it can be checked. */
export function regionWithFooter(): HTMLElement {
  const stage = document.createElement("div");
  const rows = Array.from({ length: 60 }, (_, index) => `<tr><td>${index + 1}</td><td>写真喷绘</td></tr>`);
  stage.style.setProperty("--paper-zoom", "0.5");
  stage.innerHTML = `
    <article class="paper" style="width: 210mm">
      <h2 style="height: 60px">报价单</h2>
      <table style="width: 100%; border-spacing: 0">
        <thead><tr style="height: 40px; background: #f00"><th>序号</th><th>项目</th></tr></thead>
        <tbody style="line-height: 40px">${rows.join("")}</tbody>
      </table>
      <footer class="q-foot" style="height: 30px; background: #00f"><span class="q-page-no">第 1 页</span></footer>
    </article>`;
  document.body.append(stage);
  return stage.querySelector("article") ?? stage;
}
