import type { CertOcrFields } from "../../../core/bids/certText";
import type { BidCertificate, BidSubject } from "../../../core/records/bids";

const filled = <Fields extends object>(fields: Fields): Partial<Fields> =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value)) as Partial<Fields>;

/** The form with what was read on one of its certificates; what was not found stays as it was typed. */
export function fillFromCertificate(form: BidSubject, certId: string, found: CertOcrFields): BidSubject {
  const { validTo, ...company } = found;
  const ofCert: Partial<BidCertificate> = filled({ no: found.creditCode, validTo });
  return {
    ...form,
    ...filled({ ...company, legalName: found.name }),
    certs: form.certs.map((cert) => (cert.id === certId ? { ...cert, ...ofCert } : cert)),
  };
}
