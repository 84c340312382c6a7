import type { WebSocket } from "ws";
import type { Backend } from "./backend";
import { Refusal } from "./refusal";
import type { Session, Shop } from "./state";

/** Devices replace a socket that is silent for 90 s, and protocol pings do not count for them. */
export const HEARTBEAT_MS = 30_000;

function send(backend: Backend, socket: WebSocket, message: { type: string; rev?: number; code?: string }) {
  if (!backend.plan.liveSilent) socket.send(JSON.stringify(message));
}

/** Serves one socket; its first message has to name an access token that `authenticate` accepts. */
export function serveLive(backend: Backend, socket: WebSocket, authenticate: (accessToken: string) => Session) {
  backend.sockets.set(socket, undefined);
  socket.on("close", () => backend.sockets.delete(socket));
  // A broken connection also closes the socket, which is all there is to do about it.
  socket.on("error", () => {});
  socket.on("message", (frame) => {
    const token = readSignOn(String(frame));
    if (token === undefined) return;
    try {
      const session = authenticate(token);
      backend.sockets.set(socket, session);
      send(backend, socket, { type: "ready", rev: backend.state.shops.get(session.shopId)?.rev });
    } catch (error) {
      const code = error instanceof Refusal ? error.code : "unauthenticated";
      send(backend, socket, { type: "auth_error", code });
      socket.close();
    }
  });
}

/** The access token of an "auth" message; nothing for any other frame. */
function readSignOn(frame: string): string | undefined {
  try {
    const message = JSON.parse(frame);
    return message?.type === "auth" ? String(message.token ?? "") : undefined;
  } catch {
    return undefined;
  }
}

/** Tells every device of the shop, also the one that made the change, which revision the shop has reached. */
export function announce(backend: Backend, shop: Shop) {
  for (const [socket, session] of backend.sockets) {
    if (session?.shopId === shop.id) send(backend, socket, { type: "rev", rev: shop.rev });
  }
}

export function signOffLive(backend: Backend, ended: Session) {
  for (const [socket, session] of backend.sockets) {
    if (session !== ended) continue;
    send(backend, socket, { type: "auth_error", code: "session_revoked" });
    socket.close();
  }
}
