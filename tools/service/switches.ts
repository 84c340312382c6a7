import { randomUUID } from "node:crypto";
import type { RecordData, SyncEntity } from "../../app/renderer/core/records/sync";
import { findAccount, shopEntries } from "./accounts";
import type { Backend, HarnessPlay, PlannedAnswer, SeenRequest } from "./backend";
import { announce } from "./live";
import { Refusal } from "./refusal";
import { SAMPLE_TURN } from "./sampleTurns";
import { endSessions } from "./sessions";
import type { Approval, HarnessEvent, Shop, StoredRecord } from "./state";
import { putRecord } from "./sync";

export type Switches = ReturnType<typeof createSwitches>;

/**
 * What a test can make happen to the client. Each switch takes one object, so that
 * `POST /__test/<name>` with the same object as its body does the same from outside.
 */
export function createSwitches(backend: Backend) {
  const { state, plan } = backend;

  function shopOf(shopId?: string): Shop {
    const shop = shopId ? state.shops.get(shopId) : [...state.shops.values()][0];
    if (!shop) throw new Refusal(404, "shop_not_found", "找不到这家店铺");
    return shop;
  }

  function change(shop: Shop, entity: SyncEntity, id: string, data?: RecordData): StoredRecord {
    const record = putRecord(shop, entity, id, data);
    announce(backend, shop);
    return record;
  }

  function closeLive() {
    for (const socket of backend.sockets.keys()) socket.close();
  }

  const backups = new Map<string, Pick<Shop, "rev" | "records">>();

  return {
    /** Notes what a shop holds, for `setBack`. */
    backUp({ shopId }: { shopId?: string } = {}) {
      const { id, rev, records } = shopOf(shopId);
      backups.set(id, structuredClone({ rev, records }));
    },

    /** Has the service forget all records that a shop has stored since `backUp`, as one that was restored does. */
    setBack({ shopId }: { shopId?: string } = {}) {
      const shop = shopOf(shopId);
      Object.assign(shop, structuredClone(backups.get(shop.id)));
      closeLive();
    },

    /** Makes every access token too old; the refresh tokens stay good. */
    expireTokens() {
      backend.accessTokens.clear();
    },

    /** Ends the sessions of one account, or all, and tells how many there were. */
    revokeSessions({ account }: { account?: string } = {}): number {
      const accountId = account && findAccount(state, account)?.id;
      return endSessions(backend, (session) => !account || session.accountId === accountId);
    },

    /** Answers the next requests to a path otherwise: late, never, or with another status and body. */
    answerNext(answer: PlannedAnswer) {
      plan.answers.push({ ...answer });
    },

    /** Takes back everything that `answerNext`, `answerAi` and `refuseRecord` still have planned. */
    answerNormally() {
      plan.answers = [];
      plan.aiAnswers.clear();
      plan.refusedRecords.clear();
    },

    /** Refuses every push that holds this record. */
    refuseRecord({ id, status = 422, code = "rejected", message = "服务端不接受这条记录" }: RefusedRecord) {
      plan.refusedRecords.set(id, new Refusal(status, code, message));
    },

    /** Stores a record as another device of the shop would; the first shop when none is named. */
    changeRecord({ shopId, entity, id, data }: RecordPlace & { data: RecordData }): StoredRecord {
      return change(shopOf(shopId), entity, id, data);
    },

    deleteRecord({ shopId, entity, id }: RecordPlace): StoredRecord {
      return change(shopOf(shopId), entity, id);
    },

    /** What a shop holds, deleted records included, oldest change first. */
    records({ shopId, entity }: { shopId?: string; entity?: SyncEntity } = {}): StoredRecord[] {
      return [...shopOf(shopId).records.values()].filter((record) => !entity || record.entity === entity);
    },

    /** The shops that an account may open. */
    shopsOf({ account }: { account: string }) {
      const found = findAccount(state, account);
      return found ? shopEntries(state, found) : [];
    },

    /** Gives at most so many changes in one page of a pull, whatever the client asks for. */
    limitPages({ size }: { size: number }) {
      plan.pageSize = size;
    },

    /** Keeps the live channel's sockets open without sending anything more, or speaks again. */
    silenceLive({ silent = true }: { silent?: boolean } = {}) {
      plan.liveSilent = silent;
    },

    closeLive,

    /**
     * Switches the harness on. Every question plays `events`, or the first of `turns` and, each time that the user goes on
     * with it, the next one; `scripts` tell questions apart by a word. `seq` is counted by itself, and `done` repeats
     * what was streamed as far as it gives no result of its own.
     */
    playHarness({ events = SAMPLE_TURN, turns = [events], ...play }: HarnessSwitch = {}) {
      plan.harness = {
        scripts: [{ word: "", turns }],
        approvals: "off",
        paceMs: 0,
        openMs: 30 * 60_000,
        receiptRate: 1,
        capabilities: {},
        metrics: {},
        ...play,
      };
    },

    /** Gives a user so many earlier conversations, the newest of now. */
    addConversations({ shopId, account, count, hoursApart = 7 }: Conversations) {
      const accountId = findAccount(state, account)?.id;
      if (!accountId) throw new Refusal(404, "account_not_found", "找不到这个账号");
      const sessions = shopOf(shopId).harnessSessions;
      for (let index = 0; index < count; index++) {
        const at = new Date(Date.now() - index * hoursApart * 3_600_000).toISOString();
        const [question, answer] = [`第 ${count - index} 次提问：本月多少单？`, "本月共 3 张单据。"];
        const transcript = [
          { role: "user" as const, content: question, at },
          { role: "assistant" as const, content: answer, at },
        ];
        const id = randomUUID();
        sessions.set(id, { id, accountId, createdAt: at, updatedAt: at, transcript, turn: [] });
      }
    },

    /** Answers a question to the AI in this way from now on, by the last part of its path; "kb/entry" for an entry. */
    answerAi({ task, answer }: { task: string; answer: unknown }) {
      plan.aiAnswers.set(task, answer);
    },

    /** Breaks the next stream after the event with this number; 0 breaks it before the first. */
    cutStream({ after }: { after: number }) {
      plan.cutStreamAfter = after;
    },

    /** Puts a draft before the owner of a shop. */
    addApproval({ shopId, ...approval }: Approval & { shopId?: string }) {
      shopOf(shopId).approvals.set(approval.id, approval);
    },

    /** The requests received since the last call of `forgetRequests`, oldest first. */
    requests({ path }: { path?: string } = {}): SeenRequest[] {
      return plan.requests.filter((request) => !path || request.path === path);
    },

    forgetRequests() {
      plan.requests = [];
    },
  };
}

interface RecordPlace {
  shopId?: string;
  entity: SyncEntity;
  id: string;
}

interface RefusedRecord {
  id: string;
  status?: number;
  code?: string;
  message?: string;
}

interface HarnessSwitch extends Partial<HarnessPlay> {
  events?: HarnessEvent[];
  turns?: HarnessEvent[][];
}

interface Conversations {
  shopId?: string;
  /** Whose they are. */
  account: string;
  count: number;
  hoursApart?: number;
}
