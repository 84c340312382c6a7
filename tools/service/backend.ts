import type { IncomingHttpHeaders } from "node:http";
import type { WebSocket } from "ws";
import type { Refusal } from "./refusal";
import type { Account, HarnessEvent, Member, Session, Shop, State } from "./state";

/** A running service: what it has stored, what lives only as long as it runs, and what tests have asked of it. */
export interface Backend {
  state: State;
  accessTokens: Map<string, AccessToken>;
  /** The open sockets of the live channel; a socket has no session before it has signed on. */
  sockets: Map<WebSocket, Session | undefined>;
  plan: TestPlan;
}

export interface AccessToken {
  expiresAt: number;
  /** The refresh token that was handed out together with this token. */
  refreshHash: string;
}

/** A way to answer a request other than the service would. */
export interface PlannedAnswer {
  /** The path after the base; a "*" at its end stands for any rest. */
  path: string;
  method?: string;
  /** How many requests it meets; 1 when absent. */
  times?: number;
  delayMs?: number;
  /** Breaks the connection before the request is carried out, or after it, when only the answer gets lost. */
  drop?: "before" | "after";
  /** Answers with this status and body, without carrying the request out. */
  status?: number;
  body?: unknown;
}

export interface SeenRequest {
  method: string;
  path: string;
  query: string;
  /** All but the access token. */
  headers: IncomingHttpHeaders;
  /** Whether the request carried an access token. */
  authorized: boolean;
  /** Without secrets, and long texts cut. */
  body?: unknown;
  /** Absent while the request runs and when its answer was dropped. */
  status?: number;
}

/** What a question plays: events for the question itself, and more for each time that the user goes on with it. */
export interface HarnessScript {
  /** The question holds this word; an empty one belongs to every question. */
  word: string;
  turns: HarnessEvent[][];
}

export interface HarnessPlay {
  /** The first one whose word the question holds counts. */
  scripts: HarnessScript[];
  approvals: "off" | "on" | "shadow";
  /** The pause before each event. */
  paceMs: number;
  /** How long a form can be filled in and a paused task gone on with. */
  openMs: number;
  /** The share of tasks whose actions the client reports. */
  receiptRate: number;
  /** What differs from the usual abilities. */
  capabilities: object;
  /** What differs from the sample's figures. */
  metrics: object;
}

export interface TestPlan {
  answers: PlannedAnswer[];
  /** Record ids whose push is refused, and with it the whole request. */
  refusedRecords: Map<string, Refusal>;
  pageSize: number;
  liveSilent: boolean;
  cutStreamAfter?: number;
  harness?: HarnessPlay;
  /** What questions to the AI are answered with, by the last part of their path. */
  aiAnswers: Map<string, unknown>;
  requests: SeenRequest[];
}

/** One request, as the handlers read it. */
export interface Call {
  backend: Backend;
  params: Record<string, string>;
  query: URLSearchParams;
  body: unknown;
  headers: IncomingHttpHeaders;
  ip: string;
}

/** A request whose access token was accepted: it reaches only the shop of its session. */
export interface ShopCall extends Call {
  session: Session;
  account: Account;
  shop: Shop;
  member: Member;
}

/** An answer that is no JSON. */
export interface Content {
  contentType: string;
  content: Uint8Array | string | AsyncIterable<string>;
  /** Breaks the connection where the content ends, as a failing network would. */
  broken?: boolean;
}
