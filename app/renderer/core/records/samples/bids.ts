import type { BidCertificate, BidPackage, BidSubject } from "../bids";
import { AT } from "./common";

export const bidCertificate = (fields: Partial<BidCertificate> = {}): BidCertificate => ({
  id: "cert_1",
  kind: "license",
  no: "",
  imageId: "",
  validTo: "",
  issuedBy: "",
  remark: "",
  ...fields,
});

export const bidSubject = (fields: Partial<BidSubject> = {}): BidSubject => ({
  id: "subj_1",
  name: "蓝天图文",
  legalName: "蓝天图文制作有限公司",
  creditCode: "",
  legalPerson: "",
  legalIdNo: "",
  address: "",
  phone: "",
  contact: "",
  contactPhone: "",
  bankName: "",
  bankBranch: "",
  bankAccount: "",
  certs: [],
  isDefault: false,
  active: true,
  remark: "",
  createdAt: AT,
  updatedAt: AT,
  ...fields,
});

export const bidPackage = (fields: Partial<BidPackage> = {}): BidPackage => ({
  id: "bid_1",
  code: "BJB2503010001",
  projectName: "宣传册印制",
  purchaserName: "启明小学",
  projectNo: "",
  bidDate: "2025-03-01",
  deadline: "",
  customerId: "",
  subjectIds: [],
  quotes: [],
  status: "draft",
  note: "",
  createdAt: AT,
  updatedAt: AT,
  ...fields,
});
