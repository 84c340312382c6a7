import { addAccount, addMember, addShop, hashPassword } from "./accounts";
import { addDevice } from "./devices";
import { emptyState, type State } from "./state";

const password = "corvane-demo";

/** Who can sign in to the demo shops. */
export const DEMO_ACCOUNTS = {
  /** Owns two shops and is asked for one at sign-in. */
  owner: { account: "13800000001", password },
  /** Works in the owner's first shop with few rights; every device still needs the owner's approval. */
  clerk: { account: "13800000002", password },
  /** Owns one other shop, which has nothing to do with the first two. */
  neighbour: { account: "13800000003", password },
};

export const SEEDS = { empty: emptyState, demo: demoState };

function demoState(): State {
  const state = emptyState();
  const passwordHash = hashPassword(password);
  const person = (login: { account: string }, name: string) =>
    addAccount(state, { phone: login.account, email: "", name, passwordHash });

  const owner = person(DEMO_ACCOUNTS.owner, "陈店长");
  const [name, phone] = ["晨光图文", DEMO_ACCOUNTS.owner.account];
  const first = addShop(state, { name, branch_name: "大学路店", address: "大学路 18 号", phone }, owner);
  addShop(state, { name, branch_name: "高新店", address: "科技四路 5 号", phone }, owner);

  const clerk = person(DEMO_ACCOUNTS.clerk, "小林");
  addMember(first, clerk, { role: "staff", caps: ["viewCustomers", "viewInvoices"], hiredOn: "2025-03-01" });
  addDevice(first, clerk, {
    deviceId: "front-desk",
    deviceLabel: "Windows 电脑",
    appVersion: "1.47.0",
    ip: "127.0.0.1",
  });

  const neighbour = person(DEMO_ACCOUNTS.neighbour, "周老板");
  addShop(state, { name: "隔壁快印", address: "大学路 20 号", phone: neighbour.phone }, neighbour);
  return state;
}
