import { onTestFinished } from "vitest";
import { type RunningService, type ServiceOptions, startService } from "./service";

/** A service that ends with the test. */
export async function serviceForTest(options?: ServiceOptions): Promise<RunningService> {
  const service = await startService(options);
  onTestFinished(() => service.close());
  return service;
}

export interface Reply {
  status: number;
  // Tests read answers as they come; a wrong shape fails the test that reads it.
  // biome-ignore lint/suspicious/noExplicitAny: the shape is what the tests check
  body: any;
}

export async function send(
  service: RunningService,
  request: string,
  body?: unknown,
  headers: Record<string, string> = {},
): Promise<Reply> {
  const [method, path] = request.split(" ");
  const response = await fetch(`${service.url}${path}`, {
    method,
    headers,
    body: body === undefined ? undefined : JSON.stringify(body),
  });
  const text = await response.text();
  return { status: response.status, body: text && JSON.parse(text) };
}

/** Signs in and gives a function that sends requests with the access token of that sign-in. */
export async function signIn(service: RunningService, login: object) {
  const { status, body } = await send(service, "POST /auth/login", login);
  if (status !== 200) throw new Error(`${body.error}: ${body.message}`);
  return Object.assign(withToken(service, body.tokens.accessToken), { tokens: body.tokens, identity: body.identity });
}

export const withToken =
  (service: RunningService, accessToken: string) =>
  (request: string, body?: unknown): Promise<Reply> =>
    send(service, request, body, { authorization: `Bearer ${accessToken}` });
