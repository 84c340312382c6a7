import type { SessionFile } from "../answers/fileRecords";
import { reparseSessionFile } from "../tasks/files/readSessionFile";
import { mergeSessionFileGroup } from "../tasks/files/sessionFileList";
import { type SplitMode, splitSessionFile } from "./cards/fileParts";
import type { Panel } from "./panel";

// What the user does with the files of the conversation.

/** Reads the file once more, on this computer. */
export async function rereadFile({ app, conversation }: Panel, item: SessionFile): Promise<void> {
  const work = conversation.begin();
  if (!work) return;
  const tell = (progress: string) => {
    if (conversation.isCurrent(work)) conversation.set({ progress });
  };
  tell(`正在重新解析 ${item.name}…`);
  const read = await reparseSessionFile(item, { onProgress: tell });
  if (conversation.isCurrent(work)) {
    conversation.changeSessionFiles((files) => files.map((each) => (each.id === item.id ? read : each)));
    if (read.status === "failed") app().toast(`「${item.name}」重新解析失败：${read.error || "未知原因"}`, "error");
  }
  conversation.end(work);
}

/** Makes one job of the files. */
export const mergeFiles = ({ conversation }: Panel, items: readonly SessionFile[]) =>
  conversation.changeSessionFiles((files) => mergeSessionFileGroup(files, items));

/** Makes jobs of their own of the chosen pages or tables. */
export function splitFile({ app, conversation }: Panel, item: SessionFile, mode: SplitMode, chosen: readonly number[]) {
  const split = splitSessionFile(conversation.state.sessionFiles, item, mode, chosen);
  if (!split) return app().toast("请至少勾选 2 页 / 2 张表再拆分", "error");
  conversation.changeSessionFiles(() => split.files);
  app().toast(split.told);
}
