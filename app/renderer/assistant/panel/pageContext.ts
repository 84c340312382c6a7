import { pickContextCaps, snapshotEnvironment } from "../../parts/handoff/contextParts";
import {
  buildPageContext,
  describePageContext,
  type PageContext,
  type PageContextPartial,
} from "../../parts/handoff/pageContext";
import { getPageContext, getPageSnapshot } from "../../parts/handoff/pageStores";
import { sessionFileDigest } from "../tasks/files/sessionFileList";
import { pageContextWithFiles, routedContext } from "../tasks/routing/turnContext";
import type { Panel } from "./panel";

// What a question carries of the open page, unless the user keeps it back, and of the conversation's files.

/** The page's description as it is kept back: a different one goes along again. */
export const contextMark = (partial: PageContextPartial | null) => (partial ? JSON.stringify(partial) : "");

function toldParts({ page, view, conversation }: Panel) {
  const partial = getPageContext(page());
  const told = partial && contextMark(partial) !== view.state.keptBackContext ? partial : null;
  return { told, files: sessionFileDigest(conversation.state.sessionFiles) };
}

function questionContext(panel: Panel): PageContext | null {
  const { told, files } = toldParts(panel);
  if (!told && !files) return null;
  const environment = snapshotEnvironment(pickContextCaps(panel.app().can));
  return buildPageContext(panel.page(), { ...told, ...(files && { files }) }, environment);
}

export const contextLine = (panel: Panel) => describePageContext(questionContext(panel));

/** The full description of the page, for a service that reads it. */
const snapshotOf = (panel: Panel, isSnapshotRead: boolean) =>
  isSnapshotRead && toldParts(panel).told ? getPageSnapshot(panel.page()) : null;

/** The same for a task on the service. */
export function taskContext(panel: Panel, isSnapshotRead: boolean): unknown {
  const snapshot = snapshotOf(panel, isSnapshotRead);
  return snapshot ? pageContextWithFiles(snapshot, toldParts(panel).files ?? []) : questionContext(panel);
}

/** The same for the choice between a task and the usual way of answering. */
export function routingContext(panel: Panel, isSnapshotRead: boolean) {
  const snapshot = snapshotOf(panel, isSnapshotRead);
  return snapshot ? routedContext(snapshot, toldParts(panel).files ?? []) : questionContext(panel);
}
