import { messageOf } from "../../../../core/basics/texts";
import { attachmentKind } from "../../../tasks/files/attachments";
import { readChatImport } from "../../../tasks/imports/chatImport";
import { assistantMessage } from "../../message";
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
    if (isCurrent()) conversation.changeMessage(message.id, { text: "", importPreview });
  } catch (error) {
    if (isCurrent()) conversation.changeMessage(message.id, { text: `表格没读成：${messageOf(error)}` });
  }
  return true;
};
