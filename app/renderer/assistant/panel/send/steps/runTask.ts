/*
 * Holds two steps of a turn: one notes the question in the conversation's memory and leaves the
 * answer to others, the other picks a route and may let the tasks answer. They share lastRoute:
 * the first clears it when a new topic begins, the second gives it to the routing as the previous
 * route and then stores the outcome. The noting therefore has to come first in a turn.
 */
import { clearSessionTask, isNewTopicPhrase, recordUserTurn } from "../../../answers/sessionMemory";
import { attachmentKind } from "../../../tasks/files/attachments";
import { routeAssistantTurn } from "../../../tasks/routing/routeTurn";
import { isOrderDraftRequest } from "../../../tasks/routing/routeWords";
import { routingContext } from "../../pageContext";
import type { Service } from "../../service/service";
import type { Tasks } from "../../service/tasks";
import type { Step } from "../turn";

/** Notes the question. Others may answer it. */
export const noteQuestion: Step = ({ panel: { conversation }, question }) => {
  const { memory, lastRoute, openPlan } = conversation;
  conversation.set({ harnessHint: "" });
  // The old topic is cleared before the question is recorded, so that clearing cannot touch what
  // is noted of the new one.
  if (isNewTopicPhrase(question)) {
    lastRoute.current = null;
    openPlan.current = "";
    clearSessionTask(memory.current);
  }
  recordUserTurn(memory.current, question);
  return false;
};

/** Lets the service answer what takes several steps. */
export const runTask =
  (service: Service, tasks: Tasks): Step =>
  async ({ panel, question, files, isCurrent }) => {
    const { lastRoute } = panel.conversation;
    // Whether the owner has to agree decides the way of a new order.
    if (isOrderDraftRequest(question)) await service.look();
    if (!isCurrent()) return true;
    // Read after the look above, which may have changed the state.
    const { isAvailable, abilities, approvalMode } = service.state;
    const { route } = routeAssistantTurn({
      question,
      harnessAvailable: isAvailable,
      features: abilities,
      online: panel.app().online,
      hasNonSheetAttachment: files.some((file) => attachmentKind(file) !== "sheet"),
      desktop: panel.desktop,
      context: routingContext(panel, abilities.snapshotV2 === true),
      previousRoute: lastRoute.current,
      approvalMode,
    });
    // "fallback" counts as not answered: the step returns false and the question stays open for
    // others.
    const isAnswered = route === "harness" && (await tasks.run(question)) !== "fallback";
    // A turn that was overtaken while the task ran must not overwrite the route of the newer one.
    if (isCurrent()) lastRoute.current = isAnswered ? "harness" : "normal";
    return isAnswered;
  };
