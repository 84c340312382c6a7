import type { IncomingMessage, ServerResponse } from "node:http";
import type { Content } from "./backend";
import { Refusal } from "./refusal";

const MAX_BODY_BYTES = 20_000_000;

/** The program's window, and the same pages served on this computer while they are developed. */
const WINDOW_ORIGINS = /^(app:\/\/ledger|https:\/\/ledger|https?:\/\/(127\.0\.0\.1|localhost)(:\d+)?)$/;

/** False for a page that is not the program's: no other page may use the service behind the user's back. */
export const isWindowOrigin = (origin: string | undefined) => origin === undefined || WINDOW_ORIGINS.test(origin);

/** Lets the window read every answer, refusals included, and send the headers that it uses. */
export function allowWindow(request: IncomingMessage, response: ServerResponse) {
  response.setHeader("Access-Control-Allow-Origin", request.headers.origin ?? "*");
  response.setHeader("Vary", "Origin");
  if (request.method !== "OPTIONS") return;
  response.setHeader("Access-Control-Allow-Methods", "GET,POST,PATCH,DELETE,OPTIONS");
  response.setHeader(
    "Access-Control-Allow-Headers",
    "authorization,content-type,x-app-version,x-app-edition,last-event-id",
  );
  response.setHeader("Access-Control-Allow-Private-Network", "true");
}

export async function readBody(request: IncomingMessage): Promise<string> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request) {
    size += chunk.length;
    // The rest is read all the same: a client that is still sending would not see the refusal.
    if (size <= MAX_BODY_BYTES) chunks.push(chunk);
  }
  if (size > MAX_BODY_BYTES) throw new Refusal(413, "too_large", "内容太大");
  return Buffer.concat(chunks).toString("utf8");
}

export function parseJson(text: string): unknown {
  if (!text) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    throw new Refusal(400, "invalid_json", "请求内容不是有效的 JSON");
  }
}

export function sendJson(response: ServerResponse, status: number, body: unknown) {
  response.writeHead(status, { "Content-Type": "application/json; charset=utf-8", "Cache-Control": "no-store" });
  response.end(body === undefined ? "" : JSON.stringify(body));
}

export async function sendContent(response: ServerResponse, { contentType, content, broken }: Content) {
  response.writeHead(200, { "Content-Type": contentType, "Cache-Control": "no-store" });
  if (typeof content === "string" || content instanceof Uint8Array) {
    response.end(content);
    return;
  }
  for await (const piece of content) {
    if (response.destroyed) return;
    response.write(piece);
  }
  // Ending the socket and not the answer delivers what was written and then looks like a lost connection.
  if (broken) response.socket?.end();
  else response.end();
}
