import { API_BASE } from "../core/edition";
import type { QuoteCalcInput } from "../core/pricing/calculateQuote";
import type { PriceBook, PriceBookVersion } from "../core/pricing/priceBook";
import { soundPriceBookVersion } from "../core/pricing/soundPriceBook";
import type {
  CloudIdentity,
  ServerShop,
  StaffRecord,
  SyncOp,
  SyncPullPage,
  SyncPushResult,
} from "../core/records/sync";
import type { CapKey, UserRole } from "../core/vocabulary";
import { cloudRequest, fetchDataUrl, having, type RequestOptions } from "./client";
import { badAnswer } from "./cloudError";
import { type ShopEntry, soundIdentity, soundShops } from "./incomingAccounts";
import { soundPage, soundResults } from "./incomingRecords";
import type { TokenPair } from "./session";

// Every request of the window has its one line here, apart from the assistant's. All of them fail with `CloudError`.

const get = <Body>(path: string) => cloudRequest<Body>("GET", path);
const post = <Body = unknown>(path: string, body: object = {}, options?: RequestOptions) =>
  cloudRequest<Body>("POST", path, body, options);
const part = encodeURIComponent;

const WITHOUT_TOKEN: RequestOptions = { auth: false };

/** The code itself comes back only from a service whose text messages are a stand-in; the form then fills it in. */
export type CodeRequestAnswer = { devCode?: string };

/** The code is on its way also when the answer says nothing. */
const requestCode = async (path: string, body?: object, options?: RequestOptions): Promise<CodeRequestAnswer> =>
  (await post<CodeRequestAnswer | null>(path, body, options)) ?? {};

// Sign-in and sessions.

export type SignInAnswer = { tokens: TokenPair; deviceTag?: string; identity: CloudIdentity };

export type Registration = {
  shopName: string;
  address: string;
  phone: string;
  code: string;
  email: string | null;
  password: string;
  displayName?: string;
  deviceLabel: string;
};

export const submitRegistration = (registration: Registration) =>
  having(post<SignInAnswer>("/auth/register", registration, WITHOUT_TOKEN), "tokens", "identity");

export const requestRegistrationCode = (phone: string) =>
  requestCode("/auth/register/request-code", { phone }, WITHOUT_TOKEN);

export type Login = { account: string; password: string; shopId?: string; deviceLabel: string; deviceId: string };

export const submitLogin = (login: Login) =>
  having(post<SignInAnswer>("/auth/login", login, WITHOUT_TOKEN), "tokens", "identity");

export const submitLogout = () => post("/auth/logout");

export type ShopSwitchAnswer = { unchanged: true } | (SignInAnswer & { unchanged?: undefined; shops?: ShopEntry[] });

export const requestShopSwitch = async (target: { shopId: string; deviceLabel: string }) => {
  const answer = await having(post<ShopSwitchAnswer>("/auth/switch-shop", target));
  if (answer.unchanged) return answer;
  if (!(answer.tokens && answer.identity)) throw badAnswer();
  return { ...answer, shops: answer.shops && soundShops(answer.shops) };
};

export const createShop = async (shop: { shopName: string; address: string; branchName?: string }) => {
  const { shops, shopId } = await having(
    post<{ shops: unknown; shopId: string }>("/auth/shops", shop),
    "shops",
    "shopId",
  );
  return { shops: soundShops(shops), shopId };
};

export const requestPasswordResetCode = (phone: string) =>
  requestCode("/auth/password/request-code", { phone }, WITHOUT_TOKEN);

export const resetPassword = (reset: { phone: string; code: string; password: string }) =>
  post("/auth/password/reset", reset, WITHOUT_TOKEN);

export const fetchIdentity = async () => {
  const answer = await having(
    get<{ identity: CloudIdentity; deviceTag?: string; shops?: unknown }>("/auth/me"),
    "identity",
  );
  return { ...answer, identity: soundIdentity(answer.identity), shops: soundShops(answer.shops) };
};

export type LoginSession = {
  sessionId: string;
  deviceLabel: string;
  current: boolean;
  createdAt: string;
  lastSeenAt: string;
};

export const listLoginSessions = () => having(get<{ sessions: LoginSession[] }>("/auth/sessions"), "sessions");

export const revokeLoginSession = (sessionId: string) => post(`/auth/sessions/${part(sessionId)}/revoke`);

// Shop, staff and devices.

export const fetchShop = () => having(get<ServerShop>("/shop"));

export const updateShop = (patch: ServerShop) => having(cloudRequest<ServerShop>("PATCH", "/shop", patch));

/** What the owner sets on a staff account; `code` confirms it. */
export type StaffFields = {
  name: string;
  role: UserRole;
  caps: CapKey[];
  remark: string;
  hiredOn: string;
  code?: string;
};

export const listStaff = () => having(get<{ staff: StaffRecord[] }>("/staff"), "staff");

export const createStaff = (staff: StaffFields & { email: string | null; phone: string | null; password: string }) =>
  post("/staff", staff);

export const updateStaff = (id: string, staff: StaffFields & { active: boolean }) =>
  cloudRequest("PATCH", `/staff/${part(id)}`, staff);

export const deleteStaff = (id: string) => cloudRequest("DELETE", `/staff/${part(id)}`);

export const setStaffPassword = (id: string, password: string, code?: string) =>
  post(`/staff/${part(id)}/password`, { password, code });

export const requestStaffPasswordCode = () => requestCode("/staff/password/request-code");

export type StaffDevice = {
  id: string;
  userName: string;
  deviceLabel: string;
  appVersion: string;
  status: "pending" | "approved" | "revoked";
  createdAt: string;
  firstIp: string;
  lastIp: string;
  lastLoginAt: string;
};

export const listStaffDevices = () => having(get<{ devices: StaffDevice[] }>("/staff/devices"), "devices");

export const approveStaffDevice = (id: string) => post(`/staff/devices/${part(id)}/approve`);

/** Also signs the device out and tells how many sign-ins that ended. */
export const revokeStaffDevice = (id: string) => post<{ signedOut: number }>(`/staff/devices/${part(id)}/revoke`);

// Price books.

export const fetchActivePriceBook = async () =>
  soundPriceBookVersion(await having(get<PriceBookVersion>("/price-books/active"), "book"));

export const listPriceBookVersions = () => having(get<{ versions: PriceBookVersion[] }>("/price-books"), "versions");

export const publishPriceBook = (book: { name: string; effectiveFrom: string; data: PriceBook }) =>
  post<{ version: number }>("/price-books", book);

/** Makes a new version that repeats the chosen one. */
export const activatePriceBookVersion = (id: string) => post<{ version: number }>(`/price-books/${part(id)}/activate`);

export type PriceCalcLog = {
  bookId: string;
  bookVersion: number;
  totalCents: number;
  input: Omit<QuoteCalcInput, "costCents" | "ruleVersion">;
  source: "ui";
};

export const logPriceCalculation = (log: PriceCalcLog) => post("/price-books/calc-logs", log);

// Records, numbers and pictures.

export const fetchSyncPage = async (sinceRev: number, limit = 500) =>
  soundPage(await having(get<SyncPullPage>(`/sync/pull?since=${sinceRev}&limit=${limit}`), "changes", "rev"));

export const pushOps = async (ops: SyncOp[]) =>
  soundResults(ops, await having(post<SyncPushResult>("/sync/push", { ops }), "results"));

export const fetchNextCode = (prefix: string, date: string) =>
  having(post<{ code: string; seq: number }>("/sync/next-code", { prefix, date }), "code");

export type ImageUpload = { id: string; data: string; mime: string; width: number; height: number };

export const uploadCloudImage = ({ id, data, mime, width, height }: ImageUpload) =>
  post(`/images?id=${part(id)}`, { data, mime, width: width || undefined, height: height || undefined });

export const deleteCloudImage = (id: string) => cloudRequest("DELETE", `/images/${part(id)}`);

/** The picture as a data address. */
export const downloadCloudImage = (id: string) => fetchDataUrl(`/images/${part(id)}`);

/** An address that the service gave, which may be a path of its own. */
export const resolveApiUrl = (url: string) =>
  /^https?:\/\//i.test(url) ? url : `${API_BASE}${url.startsWith("/") ? "" : "/"}${url}`;

// Reports and backups.

export const submitReport = (report: object) => post<{ feedbackCode: string }>("/reports", report);

export type RestoreRequest = {
  id: string;
  createdAt: string;
  reason: string;
  status: "pending" | "approved" | "executing" | "done" | "rejected" | "failed";
  targetShopName?: string;
  rejectReason?: string;
};

export type CloudBackupStatus = {
  latestBackupAt: string | null;
  backupAgeHours: number | null;
  rpoHours: number;
  lastDrillAt: string | null;
  lastDrillOk: boolean | null;
  openRequest?: RestoreRequest | null;
};

export const fetchCloudBackupStatus = () => having(get<CloudBackupStatus>("/backup/status"));

export const listRestoreRequests = () => having(get<{ items: RestoreRequest[] }>("/backup/requests"), "items");

export const submitRestoreRequest = (request: { reason: string; targetName?: string; expectedAt?: string }) =>
  post<RestoreRequest>("/backup/requests", request);
