/*
 * Turns conversations into the plain rows of two sheets: one row for each conversation, and one
 * row for each entry of its transcript. Title and column heads lead both sheets, so the cell order
 * of the mapped rows has to match the heads and widths given further down.
 */
import type { HarnessSession } from "../../../cloud/ai/harnessSessions";
import { formatDateTimeMinute } from "../../../core/basics/dates";
import { labelOf } from "../../../core/vocabulary";
import type { SheetSpec } from "../../../documents/sheetStyle";

const ROLE_LABELS: Readonly<Record<string, string>> = { user: "客户问", assistant: "Wrenna答" };

const HEADED = { headerRows: [1] };

/** The conversations as a workbook: a list of them, and all that was said. */
export function buildSessionWorkbook(sessions: readonly HarnessSession[]): SheetSpec[] {
  const listed = sessions.map(({ title, updatedAt, messageCount, summary }, index) => [
    index + 1,
    title,
    formatDateTimeMinute(updatedAt),
    messageCount,
    summary,
  ]);
  // A conversation with an empty transcript still gets one row, its title with （无记录）, so that both
  // sheets name the same conversations.
  const said = sessions.flatMap(({ title, transcript }) =>
    transcript.length > 0
      ? transcript.map(({ role, content, at }) => [
          title,
          labelOf(ROLE_LABELS, role),
          content,
          formatDateTimeMinute(at),
        ])
      : [[title, "（无记录）", "", ""]],
  );
  return [
    {
      name: "会话列表",
      rows: [["Wrenna会话记录", "", "", "", ""], ["序号", "标题", "最近时间", "条数", "摘要"], ...listed],
      widths: [6, 42, 20, 8, 60],
      ...HEADED,
    },
    {
      name: "问答记录",
      rows: [["Wrenna会话问答记录", "", "", ""], ["会话标题", "角色", "内容", "时间"], ...said],
      widths: [34, 10, 72, 20],
      ...HEADED,
    },
  ];
}
