/*
 * Gives components a callback that adds files to the conversation's attachments and reports the
 * outcome in a toast.
 */
import { useCallback } from "react";
import { useAssistant } from "./assistant";
import { takeAttachments } from "./attachments";

/** Puts files beside the input, whichever way they come. */
export function useAttach(): (files: readonly File[]) => void {
  const { app, conversation } = useAssistant();
  return useCallback(
    (files) => {
      const { toast } = app();
      if (files.length === 0) return;
      if (conversation.state.work) return toast("Wrenna还在回答上一条，等它说完再添加文件", "info");
      // The list is read when files arrive, not at render, so the callback stays the same while
      // attachments change.
      const { attachments, told } = takeAttachments(conversation.state.attachments, files);
      conversation.set({ attachments });
      if (told) toast(told.text, told.isRefusal ? "error" : "info");
    },
    [app, conversation],
  );
}
