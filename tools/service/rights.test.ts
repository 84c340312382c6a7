import { expect, test } from "vitest";
import { DEMO_ACCOUNTS } from "./seed";
import { serviceForTest, signIn } from "./testClient";

test("what belongs to the owner is refused to staff, whatever their window shows", async () => {
  const service = await serviceForTest();
  const { shopId } = service.shopsOf(DEMO_ACCOUNTS.clerk)[0]!;
  const boss = await signIn(service, { ...DEMO_ACCOUNTS.owner, shopId });
  const { devices } = (await boss("GET /staff/devices")).body;
  await boss(`POST /staff/devices/${devices[0].id}/approve`, {});
  const clerk = await signIn(service, { ...DEMO_ACCOUNTS.clerk, deviceId: "front-desk" });
  const picture = (data: string) => ({ data, mime: "image/png", width: 1, height: 1 });
  await boss("POST /images?id=logo", picture("AAAA"));

  const [own, others] = [clerk.identity.userId, boss.identity.userId];
  const rights = { name: "小林", role: "staff", caps: ["viewCost"], remark: "", active: true, hiredOn: "" };
  const calls: [call: string, body?: object][] = [
    ["PATCH /shop", { name: "我的店" }],
    ["DELETE /images/logo"],
    ["GET /staff"],
    ["POST /staff", { ...rights, phone: "13800000009", email: null, password: "12345678" }],
    [`PATCH /staff/${own}`, rights],
    [`DELETE /staff/${others}`],
    [`POST /staff/${others}/password`, { password: "12345678" }],
    ["POST /staff/password/request-code", {}],
    ["GET /staff/devices"],
    [`POST /staff/devices/${devices[0].id}/approve`, {}],
    ["POST /price-books", { name: "新价", effectiveFrom: "", data: {} }],
    ["POST /backup/requests", { reason: "想要一份备份" }],
  ];
  for (const [call, body] of calls) expect((await clerk(call, body)).status, call).toBe(403);

  // An upload under a known id is one whose answer was lost: it takes no other picture's place.
  await clerk("POST /images?id=logo", picture("BBBB"));
  const headers = { authorization: `Bearer ${boss.tokens.accessToken}` };
  const stored = await (await fetch(`${service.url}/images/logo`, { headers })).arrayBuffer();
  expect(Buffer.from(stored).toString("base64")).toBe("AAAA");
});
