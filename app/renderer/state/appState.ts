import type { ShopEntry } from "../cloud/incomingAccounts";
import type { ReleaseInfo } from "../cloud/release";
import type { Toast } from "../core/basics/toast";
import { DEFAULT_SETTINGS } from "../core/defaultSettings";
import { IS_LOCAL_EDITION } from "../core/edition";
import type { AuditEntry } from "../core/records/audit";
import type { BidPackage, BidSubject } from "../core/records/bids";
import type { Customer, Prepay } from "../core/records/customer";
import type { Account, Expense, Income } from "../core/records/money";
import type { Order } from "../core/records/order";
import type { Product } from "../core/records/product";
import type { Purchase, Supplier } from "../core/records/purchasing";
import type { Quote } from "../core/records/quote";
import type { Settings } from "../core/records/settings";
import type { SyncEntity, SyncIssue } from "../core/records/sync";
import type { User } from "../core/records/user";
import { SYNC_ENTITY_STORES } from "../core/syncEntities";

/** The record lists that pages read: each mirrors the local store of its name. */
export interface RecordLists {
  products: readonly Product[];
  suppliers: readonly Supplier[];
  purchases: readonly Purchase[];
  orders: readonly Order[];
  quotes: readonly Quote[];
  accounts: readonly Account[];
  expenses: readonly Expense[];
  incomes: readonly Income[];
  prepays: readonly Prepay[];
  customers: readonly Customer[];
  bidSubjects: readonly BidSubject[];
  bidPackages: readonly BidPackage[];
}

export type ListName = keyof RecordLists;

export const EMPTY_LISTS: RecordLists = {
  products: [],
  suppliers: [],
  purchases: [],
  orders: [],
  quotes: [],
  accounts: [],
  expenses: [],
  incomes: [],
  prepays: [],
  customers: [],
  bidSubjects: [],
  bidPackages: [],
};

export const LIST_NAMES = Object.keys(EMPTY_LISTS) as ListName[];

export type ListedEntity = Exclude<SyncEntity, "audit_logs">;

const { audit_logs: _, ...listedStores } = SYNC_ENTITY_STORES;

/** The list that each mirrored kind of record feeds: it has the name of its store. The audit log has none. */
export const ENTITY_LISTS = listedStores as Readonly<Record<ListedEntity, ListName>>;

/** Everything that the window knows; the members about the service keep their first value in the local editions. */
export interface AppState extends RecordLists {
  /** Start-up has not ended yet. */
  booting: boolean;
  mode: "cloud" | "local";
  /** The lists hold no more yet than the orders of the last days, and the expenses: what needs all records has to wait. */
  isReadingLedger: boolean;
  /** The first-run password is still in use. */
  localDefaultPwd: boolean;
  currentUser: User | null;
  /** The shop of the running cloud session; it changes before the next shop's records are there. */
  shopId: string;
  users: readonly User[];
  settings: Settings;
  toasts: readonly Toast[];
  /** Changes made offline that wait for their upload. */
  pendingCount: number;
  /**
   * Records that only this computer has, by their ids: made offline and not uploaded yet. With a text, the service has
   * refused them, and `retryUpload` tries again; they can be changed and deleted like any other.
   */
  notUploaded: ReadonlyMap<string, string | undefined>;
  /** Who has to sign in here for the changes that this user may not upload; empty when there are none. */
  waitingFor: string;
  /** How many changes wait here for other shops, by the shop's id. */
  waitingElsewhere: ReadonlyMap<string, number>;
  /** The last pull stopped before the end. */
  syncIncomplete: boolean;
  syncFailed: boolean;
  syncActive: boolean;
  /** A pull has reached the end since the session began. */
  syncVerified: boolean;
  /** Milliseconds; 0 for never. */
  lastSyncOkAt: number;
  syncIssues: readonly SyncIssue[];
  /** The shop is opened here for the first time: until a pull has reached the end, no figure means anything. */
  isFetchingLedger: boolean;
  /** An order is on its way to the ledger. */
  isSavingOrder: boolean;
  /** The service no longer accepts the sign-in: what is on the screen stays until somebody signs in again. */
  signInEnded: boolean;
  /** The ledger is open from the offline vault. */
  offline: boolean;
  offlineUnlockRequired: boolean;
  hasOfflineVault: boolean;
  offlineWriteAllowed: boolean;
  /** Saves without an answer that the offline ledger took over when it was opened, as the log tells them. */
  takenOver: readonly AuditEntry[];
  offlineLastSync: string;
  vaultNeedsSetup: boolean;
  /** The last known release of the program. */
  release: ReleaseInfo | null;
  /** When it was fetched, in milliseconds; 0 for never. */
  releaseAt: number;
  shops: readonly ShopEntry[];
  /** The shop that a running switch is moving to. */
  switchingShop: string | null;
  /** Whether the service can be reached, as far as is known. */
  online: boolean;
}

export const initialState = (): AppState => ({
  ...EMPTY_LISTS,
  booting: true,
  mode: IS_LOCAL_EDITION ? "local" : "cloud",
  isReadingLedger: false,
  localDefaultPwd: false,
  currentUser: null,
  shopId: "",
  users: [],
  settings: { ...DEFAULT_SETTINGS },
  toasts: [],
  pendingCount: 0,
  notUploaded: new Map(),
  waitingFor: "",
  waitingElsewhere: new Map(),
  syncIncomplete: false,
  syncFailed: false,
  syncActive: false,
  syncVerified: false,
  lastSyncOkAt: 0,
  syncIssues: [],
  isFetchingLedger: false,
  isSavingOrder: false,
  signInEnded: false,
  offline: false,
  offlineUnlockRequired: false,
  hasOfflineVault: false,
  offlineWriteAllowed: true,
  offlineLastSync: "",
  takenOver: [],
  vaultNeedsSetup: false,
  release: null,
  releaseAt: 0,
  shops: [],
  switchingShop: null,
  online: true,
});
