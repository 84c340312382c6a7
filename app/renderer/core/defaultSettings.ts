import type { Settings } from "./records/settings";

export const SETTINGS_ID = "app";

export const DEFAULT_SETTINGS: Settings = {
  id: SETTINGS_ID,
  storeName: "图文快印",
  branchName: "旗舰店",
  address: "",
  phone: "",
  email: "",
  qq: "",
  wechat: "",
  receiptTitle: "工作单",
  orderPrefix: "GD",
  receiptFooter: "本单为服务凭证，请妥善保存，凭单取件。",
  quotePrefix: "BJ",
  quoteTerms: [
    "1. 本报价单所列金额均为含税单价，具体以双方确认的最终数量结算。",
    "2. 本报价单（或订单）所涉之全部报价金额均属于保密信息，一方未经另一方事先书面许可，不得将该等金额透露给任何第三方。",
    "3. 正式下单需支付 50% 预付款，余款于交货验收后结清。",
  ].join("\n"),
  idleDimSeconds: 180,
  powerSaver: false,
  darkTheme: false,
  uiScale: 1,
  chartAnimation: true,
  lastBackupAt: "",
  backupRemindDays: 7,
  autoBackupOnStart: false,
  backupDir: "",
  offlineReadEnabled: true,
  offlineWriteDays: 7,
};
