/*
 * Builds the assistant out of its parts and hands it to components through a React context.
 * createAssistant makes the panel first, because every other part is built over it, directly or
 * through a part that was. A second, separate context carries the key of the open page, which is
 * the dashboard until OpenPage provides another.
 */
import { createContext, useContext } from "react";
import { IS_LOCAL_EDITION } from "../../core/edition";
import type { PageKey } from "../../core/pageTitles";
import { createKeptDrafts, type KeptDrafts } from "./drafts/keptDrafts";
import { createPlanDrafts, type PlanDrafts } from "./drafts/planDrafts";
import { createTaskDrafts, type TaskDrafts } from "./drafts/taskDrafts";
import { createExtractionOffer } from "./extraction";
import { createLocalHistory, type LocalHistory } from "./localHistory";
import { createPanel, type Panel, type Surroundings } from "./panel";
import { createSender, type Sender } from "./send/sender";
import { stepsOf } from "./send/steps";
import { createService, type Service } from "./service/service";
import { createTasks, type Tasks } from "./service/tasks";
import { createSheetImports, type SheetImports } from "./sheetImports";

/** The panel without its drawing: what the user says to it, and everything that it does. */
export interface Assistant extends Panel {
  service: Service;
  tasks: Tasks;
  drafts: TaskDrafts;
  kept: KeptDrafts;
  plans: PlanDrafts;
  imports: SheetImports;
  history: LocalHistory;
  sender: Sender;
}

export function createAssistant(surroundings: Surroundings): Assistant {
  const panel = createPanel(surroundings);
  // The order follows the needs: tasks and drafts take the service, plans take the drafts, and the
  // sender takes steps made from service and tasks.
  const service = createService(panel);
  const tasks = createTasks(panel, service);
  const drafts = createTaskDrafts(panel, service);
  // The panel is spread first, so a part below would replace a panel member of the same name. In
  // the local edition the sender gets no extraction offer.
  return {
    ...panel,
    service,
    tasks,
    drafts,
    kept: createKeptDrafts(panel, service),
    plans: createPlanDrafts(panel, drafts),
    imports: createSheetImports(panel),
    history: createLocalHistory(panel),
    sender: createSender(panel, stepsOf(service, tasks), IS_LOCAL_EDITION ? undefined : createExtractionOffer(panel)),
  };
}

export const AssistantContext = createContext<Assistant | null>(null);

export function useAssistant(): Assistant {
  // The context starts as null, so a component drawn outside the provider fails here and not later
  // at some missing part.
  const assistant = useContext(AssistantContext);
  if (!assistant) throw new Error("useAssistant 必须在 AssistantContext 内使用");
  return assistant;
}

const PageContext = createContext<PageKey>("dashboard");
export const OpenPage = PageContext.Provider;

/** The page behind the conversation. */
export const useOpenPage = () => useContext(PageContext);
