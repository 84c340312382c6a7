import { CloudError, isOutcomeUnknown } from "../cloud/cloudError";
import { getDeviceId, getDeviceLabel } from "../cloud/device";
import { type ShopEntry, soundShops } from "../cloud/incomingAccounts";
import { clearVaultOf, readOfflineVault } from "../cloud/offlineVault";
import {
  createShop,
  fetchIdentity,
  requestShopSwitch,
  type SignInAnswer,
  submitLogin,
  submitLogout,
  submitRegistration,
} from "../cloud/serverOperations";
import {
  clearTokens,
  getShopId,
  hasRefreshToken,
  isShutOut,
  setDeviceTag,
  setShopId,
  setTokens,
} from "../cloud/session";
import { resetShopCache } from "../cloud/shopCache";
import { messageOr, toAccount } from "../core/basics/texts";
import { asObject } from "../core/basics/values";
import { DEFAULT_SETTINGS } from "../core/defaultSettings";
import { clearLocalSession, signInLocally } from "../local/localSession";
import { EMPTY_LISTS } from "./appState";
import { createMakeOnce } from "./makeOnce";
import type { SessionState } from "./sessionState";
import type { StoreContext } from "./storeContext";

/** `shops` comes when the account belongs to several and the user has to choose one. */
export type SignInResult = { ok: true } | { ok: false; message?: string; code?: string; shops?: ShopEntry[] };

/** `created`: the new shop exists although it could not be opened, so nothing may create it again. */
export type ShopResult = { ok: true } | { ok: false; message: string; created?: true };

export interface RegistrationInput {
  shopName: string;
  address: string;
  phone: string;
  code: string;
  email?: string;
  password: string;
  displayName?: string;
}

export interface NewShopInput {
  shopName: string;
  address: string;
  branchName?: string;
}

const SIGN_IN_EXPIRED = "登录已失效，请重新登录";

/** Signing in and out, and moving between the shops of one account. */
export function createSessionOperations({ hub, toast }: StoreContext, session: SessionState) {
  const beginSession = ({ tokens, deviceTag, identity }: SignInAnswer) => {
    setTokens(tokens, identity.shopId);
    setDeviceTag(deviceTag);
    setShopId(identity.shopId);
    hub.set({ shopId: identity.shopId });
  };

  const loginLocally = async (account: string, password: string): Promise<SignInResult> => {
    try {
      const signIn = await signInLocally(account, password);
      if (!signIn) return { ok: false, message: "账号或密码不正确" };
      await session.loadLocalUserState(signIn.user);
      hub.set({ localDefaultPwd: signIn.defaultPwd });
      return { ok: true };
    } catch {
      clearLocalSession();
      return { ok: false, message: "本机账本读取失败，请重试" };
    }
  };

  const signIn = (account: string, password: string, shopId?: string) =>
    submitLogin({ account, password, shopId, deviceLabel: getDeviceLabel(), deviceId: getDeviceId() });

  const login = async (given: string, password: string, shopId?: string): Promise<SignInResult> => {
    if (hub.state.mode === "local") return loginLocally(given, password);
    const account = toAccount(given);
    try {
      beginSession(await signIn(account, password, shopId));
    } catch (error) {
      if (!(error instanceof CloudError)) return { ok: false, message: messageOr(error, "登录失败") };
      if (isShutOut(error.code)) {
        await clearVaultOf(account, shopId);
        const hasOfflineVault = (await readOfflineVault()) !== null;
        hub.set({ hasOfflineVault });
        // Signing in again over the open ledger: it is theirs no longer.
        if (hub.state.signInEnded || (hub.state.offline && !hasOfflineVault)) {
          logout();
          toast(error.message, "error");
        }
      }
      if (error.code !== "shop_required") return { ok: false, message: error.message, code: error.code };
      return { ok: false, code: error.code, shops: soundShops(asObject(error.details).shops) };
    }
    if (await session.restoreCloudSession()) return { ok: true };
    return { ok: false, message: "登录成功，但加载店铺数据失败，请检查网络后重试" };
  };

  const registerOnce = createMakeOnce<SignInAnswer>();
  const registerShop = async (input: RegistrationInput): Promise<ShopResult> => {
    const registration = { ...input, email: input.email || null, deviceLabel: getDeviceLabel() };
    // Whoever can sign in has an account.
    const findAccount = () =>
      signIn(input.phone, input.password).catch((error) => {
        if (error instanceof CloudError && error.status >= 400 && error.status < 500) return undefined;
        throw error;
      });
    // The engine repeats a request whose connection broke, and then the code is spent.
    const submit = () =>
      submitRegistration(registration).catch(async (error) => {
        const found = isOutcomeUnknown(error) ? undefined : await findAccount().catch(() => undefined);
        if (found?.identity.shopName !== input.shopName) throw error;
        return found;
      });
    try {
      beginSession(await registerOnce(submit, findAccount));
    } catch (error) {
      return { ok: false, message: messageOr(error, "注册失败") };
    }
    if (await session.restoreCloudSession()) return { ok: true };
    return { ok: false, message: "注册成功，但加载店铺数据失败，请检查网络后重试", created: true };
  };

  const logout = () => {
    if (hub.state.mode === "local") clearLocalSession();
    else {
      submitLogout().catch(() => {});
      session.resetCloudState();
    }
    // Also in a local edition: it ends the session that drafts and running work belong to.
    clearTokens();
    hub.set({
      ...EMPTY_LISTS,
      isReadingLedger: false,
      currentUser: null,
      users: [],
      settings: { ...DEFAULT_SETTINGS },
      localDefaultPwd: false,
    });
  };

  const moveToShop = async (shopId: string): Promise<ShopResult> => {
    try {
      const answer = await requestShopSwitch({ shopId, deviceLabel: getDeviceLabel() });
      if (answer.unchanged) return { ok: true };
      beginSession(answer);
      session.resetCloudState();
      await resetShopCache(answer.identity.shopId);
      if (answer.shops) hub.set({ shops: answer.shops });
    } catch (error) {
      const isRevoked = error instanceof CloudError && (error.status === 401 || error.code === "session_revoked");
      if (isRevoked) {
        clearTokens();
        hub.set({ signInEnded: true });
      }
      return { ok: false, message: isRevoked ? SIGN_IN_EXPIRED : messageOr(error, "切换店铺失败") };
    }
    if (await session.restoreCloudSession()) return { ok: true };
    return { ok: false, message: "已切换到该店铺，但数据加载失败，请检查网络后重试" };
  };

  const switchShop = async (shopId: string): Promise<ShopResult> => {
    if (hub.state.mode === "local") return { ok: false, message: "本地版没有店铺切换" };
    if (!hasRefreshToken()) return { ok: false, message: SIGN_IN_EXPIRED };
    if (shopId === getShopId()) return { ok: true };
    hub.set({ switchingShop: shopId });
    try {
      return await moveToShop(shopId);
    } finally {
      hub.set({ switchingShop: null });
      // Still shown with the settings and rights of the shop before: nothing may be saved until it is really open.
      if (!session.isShopOpen()) hub.set({ syncFailed: true });
    }
  };

  const openOnce = createMakeOnce<Awaited<ReturnType<typeof createShop>>>();
  const openShop = async ({ shopName, address, branchName }: NewShopInput): Promise<ShopResult> => {
    if (hub.state.mode === "local") return { ok: false, message: "本地版没有多店" };
    if (hub.state.currentUser?.role !== "owner") return { ok: false, message: "只有店主可以开通新店" };
    const shop = { shopName: shopName.trim(), address: address.trim(), branchName: branchName?.trim() || undefined };
    const known = new Set(hub.state.shops.map((entry) => entry.shopId));
    const findShop = async () => {
      const { shops } = await fetchIdentity();
      const opened = shops.find((entry) => !known.has(entry.shopId) && entry.shopName.includes(shop.shopName));
      return opened && { shops, shopId: opened.shopId };
    };
    let created: Awaited<ReturnType<typeof createShop>>;
    try {
      created = await openOnce(() => createShop(shop), findShop);
    } catch (error) {
      return { ok: false, message: messageOr(error, "开通新店失败") };
    }
    hub.set({ shops: created.shops });
    const opened = await switchShop(created.shopId);
    if (opened.ok) return opened;
    return { ok: false, created: true, message: `新店已开通，但暂时没能进入：${opened.message}` };
  };

  const refreshShops = async () => {
    if (hub.state.mode === "local" || !hasRefreshToken()) return;
    const { shops } = await fetchIdentity().catch(() => ({ shops: hub.state.shops }));
    hub.set({ shops });
  };

  return { login, registerShop, logout, switchShop, openShop, refreshShops };
}
