import { useContext, useLayoutEffect, useRef, useState } from "react";
import type { PageKey } from "../../core/pageTitles";
import type { Go } from "../../parts/navigation";
import { AppContext } from "../../state/useApp";
import { AssistantContext, createAssistant, OpenPage } from "./assistant";
import { Chat } from "./Chat";
import { Dialogs } from "./dialogs/Dialogs";
import type { Panel } from "./panel";
import { usePart } from "./store";
import { useAssistantLife } from "./useAssistantLife";

export interface AssistantWindowProps extends Pick<Panel, "view"> {
  go: Go;
  /** The page that is open. */
  page: PageKey;
  desktop: boolean;
}

/** The conversation, with all that it can open. */
export function AssistantWindow({ view, go, page, desktop }: AssistantWindowProps) {
  const store = useContext(AppContext);
  if (!store) throw new Error("AssistantWindow 必须在 AppProvider 内使用");
  const frame = useRef({ go, page });
  // Before the frame tells that the page has opened: what waits for that asks which page it is.
  useLayoutEffect(() => {
    frame.current = { go, page };
  });
  const [assistant] = useState(() =>
    createAssistant({
      app: store.getSnapshot,
      page: () => frame.current.page,
      go: (...way) => frame.current.go(...way),
      desktop,
      view,
    }),
  );
  useAssistantLife(assistant, page);
  const isOpen = usePart(view, (each) => each.isOpen);
  return (
    <AssistantContext value={assistant}>
      <OpenPage value={page}>
        <Chat isOpen={isOpen} />
      </OpenPage>
      <Dialogs />
    </AssistantContext>
  );
}
