import type { DateTimeText, StoredRecord } from "./common";

/**
 * The one settings record, id "app". The fields down to `quoteTerms` and the logo's picture id are the
 * shop's (the cloud edition keeps them on the service); all others belong to this computer.
 */
export interface Settings extends StoredRecord {
  storeName: string;
  branchName: string;
  address: string;
  phone: string;
  email: string;
  qq: string;
  wechat: string;
  receiptTitle: string;
  orderPrefix: string;
  receiptFooter: string;
  quotePrefix: string;
  quoteTerms: string;
  /** Seconds without input before the screen dims; 0 never. */
  idleDimSeconds: number;
  powerSaver: boolean;
  darkTheme: boolean;
  uiScale: number;
  chartAnimation: boolean;
  lastBackupAt: DateTimeText;
  /** Days after the last backup before a reminder; 0 never. */
  backupRemindDays: number;
  autoBackupOnStart: boolean;
  /** Empty: the desktop. */
  backupDir: string;
  offlineReadEnabled: boolean;
  /** Days after the last contact in which offline writes are allowed; 0: reading only. */
  offlineWriteDays: number;
  logoImageId?: string;
  productCategoryOrder?: string[];
  productUnitOrder?: string[];
  hiddenCategories?: string[];
  hiddenUnits?: string[];
  /** The logo as a data URL, kept here so that it shows at once, and the picture id it came from. */
  logoUrl?: string;
  logoUrlId?: string;
  /** Layout of the local data; only the local editions write it. */
  schemaVersion?: number;
}
