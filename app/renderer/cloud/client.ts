import { bytesToBase64 } from "../core/basics/bytes";
import { isPlainObject } from "../core/basics/values";
import { badAnswer } from "./cloudError";
import { type Answer, type Exchange, exchange, isSuccess, type Method, readBody, readText, toError } from "./exchange";
import {
  assertSession,
  currentSession,
  endSignIn,
  getAccessToken,
  getRefreshToken,
  renewTokens,
  setDeviceTag,
  type TokenPair,
} from "./session";

export type RequestOptions = {
  /** Whether the session's token goes with the request; true when absent. */
  auth?: boolean;
  timeoutMs?: number;
  signal?: AbortSignal;
};

/**
 * Sends a request and gives the answer's JSON body, null when it is empty. Fails with `CloudError`, also when something
 * else than the service has answered.
 */
export async function cloudRequest<Body = unknown>(
  method: Method,
  path: string,
  body?: unknown,
  { auth = true, ...options }: RequestOptions = {},
): Promise<Body> {
  const request = { method, path, body, ...options };
  const answer = await (auth ? exchangeInSession(request) : exchange(request));
  if (!isSuccess(answer)) throw toError(answer);
  const result = readBody(answer);
  if (typeof result === "string") throw badAnswer();
  return result as Body;
}

/** The answer, as long as it has what its readers need: else something other than the service has given it. */
export const having = async <Body extends object>(
  request: Promise<Body>,
  ...members: (keyof Body)[]
): Promise<Body> => {
  const body = await request;
  if (!isPlainObject(body) || members.some((member) => (body[member] ?? null) === null)) throw badAnswer();
  return body;
};

/** The file behind the path as a data address. */
export async function fetchDataUrl(path: string): Promise<string> {
  const { bytes, contentType } = await fetchFile(path);
  if (contentType.startsWith("text/")) throw badAnswer();
  return `data:${contentType.split(";")[0]?.trim() || "image/jpeg"};base64,${bytesToBase64(bytes)}`;
}

export const fetchText = async (path: string, timeoutMs?: number) => readText(await fetchFile(path, timeoutMs));

async function fetchFile(path: string, timeoutMs?: number): Promise<Answer> {
  const answer = await exchangeInSession({ method: "GET", path, timeoutMs });
  if (!isSuccess(answer)) throw toError(answer);
  return answer;
}

/** Whether the service answers at all, whatever it says. */
export async function checkServerHealth(): Promise<boolean> {
  try {
    await exchange({ method: "GET", path: "/health" });
    return true;
  } catch {
    return false;
  }
}

/** Whether the service can judge a sign-in: then it refuses an empty one. Others answer too, such as a gateway before it. */
export async function isSignInAnswered(): Promise<boolean> {
  const answer = exchange({ method: "POST", path: "/auth/login", body: {}, timeoutMs: 3000 });
  return answer.then(
    ({ status }) => status >= 400 && status < 500,
    () => false,
  );
}

/**
 * Sends with the session's token; an expired one is renewed and the request repeated once. When another session
 * has begun meanwhile, nothing is repeated (it could reach another shop) and the answer is thrown away.
 */
async function exchangeInSession(request: Exchange): Promise<Answer> {
  const session = currentSession();
  const token = getAccessToken();
  let answer = await exchange({ ...request, token });
  if (answer.status === 401 && (await replaceToken(token))) {
    assertSession(session);
    answer = await exchange({ ...request, token: getAccessToken() });
  }
  assertSession(session);
  return answer;
}

/** Makes sure that the session holds another token than the refused one; false when it cannot get any. */
export async function replaceToken(refused: string | null): Promise<boolean> {
  const held = getAccessToken();
  return (held !== null && held !== refused) || refreshTokens();
}

let pending: { session: number; renewed: Promise<boolean> } | undefined;

/**
 * Obtains a new pair of tokens; whoever asks meanwhile waits for the same one. False when the service no longer
 * accepts the sign-in. Fails when it could not answer; the sign-in then stays as it is.
 */
export function refreshTokens(): Promise<boolean> {
  const session = currentSession();
  if (pending?.session === session) return pending.renewed;
  const refresh = { session, renewed: requestTokens(session) };
  const settle = () => {
    if (pending === refresh) pending = undefined;
  };
  pending = refresh;
  refresh.renewed.then(settle, settle);
  return refresh.renewed;
}

async function requestTokens(session: number): Promise<boolean> {
  const refreshToken = getRefreshToken();
  if (!refreshToken) return false;
  const answer = await exchange({ method: "POST", path: "/auth/refresh", body: { refreshToken } });
  // The tokens of a sign-in that is over must not replace those of the next one.
  if (session !== currentSession()) return false;

  const body = isSuccess(answer) ? readBody(answer) : null;
  // The login page of a public network ends no sign-in.
  if (typeof body === "string") throw badAnswer();
  if (isPlainObject(body) && isTokenPair(body.tokens)) {
    renewTokens(body.tokens);
    if (typeof body.deviceTag === "string") setDeviceTag(body.deviceTag);
    return true;
  }
  if (answer.status === 429 || answer.status >= 500) throw toError(answer);
  // Another window on this computer has signed in meanwhile, which ended the sign-in of this one.
  if (getRefreshToken() !== refreshToken) return false;
  if (isSuccess(answer)) endSignIn("");
  else if ([400, 401, 403].includes(answer.status)) endSignIn(toError(answer).code);
  return false;
}

const isTokenPair = (value: unknown): value is TokenPair =>
  isPlainObject(value) && typeof value.accessToken === "string" && typeof value.refreshToken === "string";
