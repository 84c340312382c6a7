import type { PageKey } from "../../core/pageTitles";
import type { Go } from "../../parts/navigation";
import type { AppStore } from "../../state/appStore";
import { type Conversation, createConversation } from "./conversation";
import type { PanelView, Question } from "./panelView";
import type { Store } from "./store";

/** What every part of the panel works with, whether it is drawn at the moment or not. */
export interface Panel {
  /** The shop's records and the user's rights, as they are now. */
  app(): AppStore;
  /** The page that is open. */
  page(): PageKey;
  go: Go;
  desktop: boolean;
  view: Store<PanelView>;
  conversation: Conversation;
  /** The user closes the panel. */
  dismiss(): void;
  /** The panel gets out of the way of what it has brought up. */
  stepAside(): void;
  /** Asks the user; another question in its place is a no. */
  askUser(question: Omit<Question, "answer">): Promise<boolean>;
}

export type Surroundings = Pick<Panel, "app" | "page" | "go" | "desktop" | "view">;

export function createPanel(surroundings: Surroundings): Panel {
  const { view } = surroundings;
  return {
    ...surroundings,
    conversation: createConversation(surroundings),
    dismiss: () => view.set({ isOpen: false, isDismissed: true }),
    stepAside: () => view.set({ isOpen: false }),
    askUser(question) {
      view.state.question?.answer(false);
      return new Promise((resolve) => {
        const answer = (isAgreed: boolean) => {
          view.set({ question: null });
          resolve(isAgreed);
        };
        view.set({ question: { ...question, answer } });
      });
    },
  };
}
