import { once } from "node:events";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { setTimeout as pause } from "node:timers/promises";
import { WebSocketServer } from "ws";
import { isPlainObject } from "../../app/renderer/core/basics/values";
import type { Backend, Content, PlannedAnswer, SeenRequest } from "./backend";
import { allowWindow, isWindowOrigin, parseJson, readBody, sendContent, sendJson } from "./http";
import { announce, HEARTBEAT_MS, serveLive } from "./live";
import { Refusal } from "./refusal";
import { runRoute } from "./routes";
import { SEEDS } from "./seed";
import { authenticate } from "./sessions";
import { readState, type State, writeState } from "./state";
import { createSwitches, type Switches } from "./switches";

const BASE_PATH = "/api";
const TEST_PATH = "/__test/";
const SAVE_DELAY_MS = 1000;
const REQUESTS_KEPT = 2000;
/** Characters: more than the program sends of a document. */
const TEXT_KEPT = 8000;

export interface ServiceOptions {
  /** A free port when absent. */
  port?: number;
  /** The accounts and shops to begin with: the demo shops when absent. */
  seed?: keyof typeof SEEDS;
  /** Keeps the state in this file, so that it survives a restart. The seed then serves the first start only. */
  dataFile?: string;
}

export type RunningService = Switches & {
  /** The base address that the client is given. */
  url: string;
  port: number;
  close: () => Promise<void>;
};

/** Starts the cloud service on this computer; only programs on the same computer reach it. */
export async function startService({
  port = 0,
  seed = "demo",
  dataFile,
}: ServiceOptions = {}): Promise<RunningService> {
  const state = (dataFile && readState(dataFile)) || SEEDS[seed]();
  const backend = createBackend(state);
  const switches = createSwitches(backend);

  let saving: NodeJS.Timeout | undefined;
  const save = () => {
    // Without changes of its own, a second service would write old ones over those of the first.
    if (!saving) return;
    clearTimeout(saving);
    saving = undefined;
    if (dataFile) writeState(dataFile, state);
  };
  if (dataFile) process.on("exit", save);

  const server = createServer({ keepAliveTimeout: 60_000 }, async (request, response) => {
    await handle(backend, switches, request, response);
    if (dataFile && request.method !== "GET") saving ??= setTimeout(save, SAVE_DELAY_MS);
  });
  const liveChannel = new WebSocketServer({ noServer: true, maxPayload: 10_000 });
  server.on("upgrade", (request, socket, head) => {
    if (request.url !== `${BASE_PATH}/ws` || !isWindowOrigin(request.headers.origin)) {
      socket.destroy();
      return;
    }
    liveChannel.handleUpgrade(request, socket, head, (live) =>
      serveLive(backend, live, (accessToken) => authenticate(backend, accessToken)),
    );
  });

  await once(server.listen(port, "127.0.0.1"), "listening");
  const heartbeat = setInterval(() => {
    for (const shop of state.shops.values()) announce(backend, shop);
  }, HEARTBEAT_MS);
  const { port: openPort } = server.address() as AddressInfo;
  return {
    ...switches,
    url: `http://127.0.0.1:${openPort}${BASE_PATH}`,
    port: openPort,
    async close() {
      if (!server.listening) return;
      clearInterval(heartbeat);
      for (const socket of backend.sockets.keys()) socket.terminate();
      const closed = once(server, "close");
      server.close();
      server.closeAllConnections();
      await closed;
      save();
      process.off("exit", save);
    },
  };
}

const createBackend = (state: State): Backend => ({
  state,
  accessTokens: new Map(),
  sockets: new Map(),
  plan: {
    answers: [],
    refusedRecords: new Map(),
    aiAnswers: new Map(),
    pageSize: Number.POSITIVE_INFINITY,
    liveSilent: false,
    requests: [],
  },
});

async function handle(backend: Backend, switches: Switches, request: IncomingMessage, response: ServerResponse) {
  try {
    if (!isWindowOrigin(request.headers.origin)) throw new Refusal(403, "origin_refused", "这个页面不能使用本服务");
    allowWindow(request, response);
    if (request.method === "OPTIONS") return void response.writeHead(204).end();

    const text = await readBody(request);
    const address = `http://service${request.url ?? "/"}`;
    if (!URL.canParse(address)) throw new Refusal(400, "invalid_request", "地址无法识别");
    const { pathname, searchParams } = new URL(address);
    if (pathname.startsWith(TEST_PATH)) {
      const result = runSwitch(switches, pathname.slice(TEST_PATH.length), parseJson(text));
      return sendJson(response, 200, result);
    }
    if (!pathname.startsWith(`${BASE_PATH}/`)) throw new Refusal(404, "not_found", "服务端没有这个接口");
    await answer(backend, request, response, { path: pathname.slice(BASE_PATH.length), query: searchParams, text });
  } catch (error) {
    refuse(response, error);
  }
}

/** Answers a request of the client, or does with it what a test has planned. */
async function answer(
  backend: Backend,
  request: IncomingMessage,
  response: ServerResponse,
  { path, query, text }: { path: string; query: URLSearchParams; text: string },
) {
  const { headers, method = "GET", socket } = request;
  const { authorization, ...shownHeaders } = headers;
  const authorized = authorization !== undefined;
  const seen: SeenRequest = { method, path, query: query.toString(), headers: shownHeaders, authorized };
  backend.plan.requests.push(seen);
  if (backend.plan.requests.length > REQUESTS_KEPT) backend.plan.requests.shift();
  response.on("finish", () => {
    seen.status = response.statusCode;
  });

  const planned = takePlanned(backend.plan.answers, method, path);
  if (planned?.delayMs) await pause(planned.delayMs, undefined, { ref: false });
  if (planned?.drop === "before") return void socket.destroy();
  const body = parseJson(text);
  seen.body = withoutSecrets(body);
  if (planned?.status) return sendJson(response, planned.status, planned.body);

  const ip = socket.remoteAddress ?? "";
  let result: unknown;
  try {
    result = runRoute(method, path, { backend, query, body, headers, ip });
  } finally {
    if (planned?.drop === "after") socket.destroy();
  }
  if (isContent(result)) return sendContent(response, result);
  sendJson(response, 200, result);
}

function takePlanned(answers: PlannedAnswer[], method: string, path: string): PlannedAnswer | undefined {
  const index = answers.findIndex(
    (planned) =>
      (!planned.method || planned.method === method) &&
      (planned.path.endsWith("*") ? path.startsWith(planned.path.slice(0, -1)) : path === planned.path),
  );
  const planned = answers[index];
  if (!planned) return undefined;
  planned.times = (planned.times ?? 1) - 1;
  if (planned.times <= 0) answers.splice(index, 1);
  return planned;
}

const isContent = (result: unknown): result is Content =>
  typeof result === "object" && result !== null && "contentType" in result;

function runSwitch(switches: Switches, name: string, input: unknown): unknown {
  if (!Object.hasOwn(switches, name)) throw new Refusal(404, "not_found", `没有 ${name} 这个测试开关`);
  // Whoever turns a switch by hand gives it what its declaration asks for.
  const run = switches[name as keyof Switches] as (input: unknown) => unknown;
  return run(input ?? {});
}

const SECRETS = new Set(["password", "code", "refreshToken"]);

/** A request's body as the list for tests keeps it: without secrets, and pictures only by their beginning. */
function withoutSecrets(body: unknown): unknown {
  if (!isPlainObject(body)) return body;
  const shown = Object.entries(body).map(([key, value]) => {
    if (typeof value !== "string") return [key, value];
    return [key, SECRETS.has(key) ? "***" : value.slice(0, TEXT_KEPT)];
  });
  return Object.fromEntries(shown);
}

function refuse(response: ServerResponse, error: unknown) {
  if (response.headersSent || response.destroyed) return void response.destroy();
  if (error instanceof Refusal) {
    return sendJson(response, error.status, { error: error.code, message: error.message, details: error.details });
  }
  console.error(error);
  sendJson(response, 500, { error: "internal", message: "服务端出错了，请稍后再试" });
}
