/*
 * Imports the first sheet among the attached files as a preview in the chat. A placeholder message
 * is added before the reading starts, and that same message is then changed by its id into the
 * preview, a pointer to the page where such a book belongs, or the error. Once a sheet is found
 * the turn counts as answered, even if reading fails.
 */
import { messageOf } from "../../../../core/basics/texts";
import { findOtherBook } from "../../../../documents/imports/migration/otherBooks";
import { replyWith } from "../../../answers/aiAnswers";
import { attachmentKind } from "../../../tasks/files/attachments";
import { readChatImport } from "../../../tasks/imports/chatImport";
import { assistantMessage } from "../../message";
import { noteText } from "../answer";
import { handBackRest } from "../handBack";
import type { Step } from "../turn";

/** A sheet is read for the records that it holds, one for each question. Nothing is written before the user says so. */
export const importSheet: Step = async (turn) => {
  const { panel, files, isCurrent } = turn;
  const { app, conversation } = panel;
  const file = files.find((each) => attachmentKind(each) === "sheet");
  if (!file) return false;
  handBackRest(turn, file, "一次只导入一个表格");
  const message = assistantMessage("正在本机读取表格、识别列…");
  conversation.add(message);
  try {
    const importPreview = await readChatImport(file, app());
    const other = findOtherBook(importPreview.kind, importPreview.table, file.name);
    // The turn may have been superseded while the file was read; its message is then left alone,
    // and no later step runs.
    if (!isCurrent()) return true;
    if (!other) conversation.changeMessage(message.id, { text: "", importPreview });
    else {
      const text = `「${file.name}」像是${other.what}，不是客户的账，不能整张导入：${other.how}。\n如果其实是客户的账，请到「数据迁移」导入。`;
      const answer = replyWith(text, { route: other.page, hint: other.button });
      conversation.changeMessage(message.id, { text, answer });
      noteText(conversation, text);
    }
  } catch (error) {
    if (isCurrent()) conversation.changeMessage(message.id, { text: `表格没读成：${messageOf(error)}` });
  }
  return true;
};
