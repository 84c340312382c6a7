import { harnessStatus, listHarnessSessions } from "../../../cloud/ai/harness";
import type { SessionSummary } from "../../../cloud/ai/harnessSessions";
import type { ApprovalMode, HarnessAbility, HarnessStatus } from "../../../cloud/ai/harnessStatus";
import { getShopId } from "../../../cloud/session";
import { todayDate } from "../../../core/basics/dates";
import { IS_LOCAL_EDITION } from "../../../core/edition";
import type { DateText } from "../../../core/records/common";
import { isUntouched } from "../greeting";
import type { Panel } from "../panel";
import { createStore, type Store } from "../store";

// What the service can do for the assistant at the moment. The local editions never ask.

interface ServiceState {
  /** It runs tasks of several steps. */
  isAvailable: boolean;
  approvalMode: ApprovalMode;
  abilities: Partial<Record<HarnessAbility, boolean>>;
  /** How long it keeps conversations; 0 when it keeps no archive. */
  archiveDays: number;
  /** The share of tasks whose actions it wants to hear of. */
  receiptRate: number;
  /** The last conversation that it keeps, offered to go on with. */
  lastSession: SessionSummary | null;
  isResuming: boolean;
}

const OFF: ServiceState = {
  isAvailable: false,
  approvalMode: "off",
  abilities: {},
  archiveDays: 0,
  receiptRate: 0,
  lastSession: null,
  isResuming: false,
};

const ASK_EVERY_MS = 60_000;
const RETENTION_DAYS = 365;

function archiveDaysOf({ capabilities }: HarnessStatus): number {
  if (capabilities.sessionArchive !== true) return 0;
  return Math.min(3650, Math.max(7, Math.floor(capabilities.sessionRetentionDays ?? RETENTION_DAYS)));
}

const readStatus = (status: HarnessStatus): Partial<ServiceState> => ({
  isAvailable: true,
  approvalMode: status.capabilities.approvals.mode,
  abilities: status.capabilities,
  archiveDays: archiveDaysOf(status),
  receiptRate: status.actionReceipts.rate,
});

export interface Service extends Store<ServiceState> {
  /** Asks what it can do, unless it was asked a moment ago. Never fails. */
  look(): Promise<void>;
  /** The day on which it refused because the day's tasks were used up. */
  readonly quotaBlockedOn: { current: DateText };
}

export function createService(panel: Panel): Service {
  const { conversation } = panel;
  const store = createStore<ServiceState>(OFF);
  const quotaBlockedOn = { current: "" };
  let asked = { whom: "", at: 0 };
  let running: { whom: string; answer: Promise<void> } | null = null;
  let offeredTo = "";

  const whomNow = () => `${getShopId()}|${panel.app().currentUser?.id ?? ""}`;

  async function offerLastSession(whom: string) {
    if (offeredTo === whom || !isUntouched(conversation.state.messages)) return;
    offeredTo = whom;
    const sessions = (await listHarnessSessions({ pageSize: 1 }))?.sessions ?? [];
    if (whom === whomNow() && isUntouched(conversation.state.messages)) store.set({ lastSession: sessions[0] ?? null });
  }

  async function ask(whom: string) {
    const status = await harnessStatus().catch(() => null);
    if (whom !== whomNow()) return;
    asked = { whom, at: Date.now() };
    if (!status?.enabled || quotaBlockedOn.current === todayDate()) {
      conversation.harnessSession.current = "";
      store.set(OFF);
      return;
    }
    store.set(readStatus(status));
    await offerLastSession(whom);
  }

  return {
    get state() {
      return store.state;
    },
    set: store.set,
    subscribe: store.subscribe,
    quotaBlockedOn,
    async look() {
      if (IS_LOCAL_EDITION) return;
      const whom = whomNow();
      if (running?.whom === whom) return running.answer;
      if (asked.whom === whom && Date.now() - asked.at < ASK_EVERY_MS) return;
      if (asked.whom !== whom) {
        // Nothing that one shop's service allows holds for another.
        quotaBlockedOn.current = "";
        store.set(OFF);
      }
      const mine = { whom, answer: ask(whom) };
      running = mine;
      await mine.answer;
      if (running === mine) running = null;
    },
  };
}
