import type { KnowledgeEntry } from "./service/knowledge";
import { createStore } from "./store";

// What of the panel is in sight. It is there before the panel itself, which is loaded when it is first opened.

/** What "识别开单" opens with. */
export interface ExtractionSeed {
  files: readonly File[];
  note: string;
}

/** A picture that is shown large: the file itself, or the small picture that is left of it. */
export interface Preview {
  title: string;
  file?: File;
  src?: string;
  /** It is the first page of a PDF. */
  isFirstPage?: true;
}

/** The source behind an answer, on its way from the service or read. */
export interface KnowledgeSource {
  entry?: KnowledgeEntry;
  error?: string;
}

/** What the user has to agree to before it goes on. */
export interface Question {
  title: string;
  message: string;
  confirmText: string;
  answer(isAgreed: boolean): void;
}

export interface PanelView {
  isOpen: boolean;
  /** The user has closed it and wants to be left alone: nothing that was asked before takes the page away. */
  isDismissed: boolean;
  /** The description of a page that does not go along with the questions. */
  keptBackContext: string;
  question: Question | null;
  /** Whether the old conversation may be given up for a new one. */
  isRestartAsked: boolean;
  /** What the open "识别开单" began with. */
  extraction: ExtractionSeed | null;
  preview: Preview | null;
  source: KnowledgeSource | null;
}

export const createPanelView = () =>
  createStore<PanelView>({
    isOpen: false,
    isDismissed: false,
    keptBackContext: "",
    question: null,
    isRestartAsked: false,
    extraction: null,
    preview: null,
    source: null,
  });

export const OPENED: Partial<PanelView> = { isOpen: true, isDismissed: false };
