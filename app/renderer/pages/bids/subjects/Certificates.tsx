/*
 * Edits the certificates of one entity within its form, with their pictures and the text
 * recognised on them. No copy of the certificates is held here: each edit is handed to change as a
 * function of the newest form. Uploads and readings live in pictures under the id of the
 * certificate, which is how each card finds its own progress and result. Recognised text gets into
 * the form only after Reading has shown what was found and the user has accepted it.
 */
import { todayDate } from "../../../core/basics/dates";
import { CERT_KINDS, certKindLabel, maskIdNo, newBidCertificate } from "../../../core/bids/bidSubjects";
import { isCertExpired } from "../../../core/bids/certAlerts";
import { extractCertificateFields, foundCertificateFields, isIdentityNumber } from "../../../core/bids/certText";
import type { BidCertificate, BidSubject, CertificateKind } from "../../../core/records/bids";
import type { ImageRecord } from "../../../core/records/image";
import { useLineImages } from "../../../parts/pictures/useLineImages";
import type { RecordEditor } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { DateInput } from "../../../ui/DateInput";
import { FileButton } from "../../../ui/FileButton";
import { onFirstPress } from "../../../ui/firstPress";
import { Notice } from "../../../ui/Notice";
import { fillFromCertificate } from "./subjectForm";
import { nameOf } from "./subjectList";
import type { CertificatePictures, CertificateReading } from "./useCertificatePictures";

/**
 * The stored record serves to decide which numbers are masked. Where there is none, as for an
 * entity not saved yet, no number counts as secret.
 */
interface CertificatesProps extends Pick<RecordEditor<BidSubject>, "form" | "stored" | "change"> {
  pictures: CertificatePictures;
}

export function Certificates({ form, stored, change, pictures }: CertificatesProps) {
  const { isOwner, toast } = useApp();
  const { certs } = form;
  // Looked up by imageId below. An id without a loaded record gives undefined, which the card has
  // to cope with.
  const images = useLineImages(certs);
  // A picture arrives when the form may have changed: each change is made to the form as it is by then.
  const changeCert = (id: string, fields: Partial<BidCertificate>) =>
    change((now) => ({ ...now, certs: now.certs.map((cert) => (cert.id === id ? { ...cert, ...fields } : cert)) }));
  /** As the number of the company's representative; whoever types one goes on seeing it until it is saved. */
  const isSecret = ({ id, no }: BidCertificate) =>
    !isOwner && isIdentityNumber(no) && stored?.certs.some((cert) => cert.id === id && cert.no === no);
  // The first certificate starts as a license and later ones as "other". The length is taken from
  // the form at the moment of the change, so two additions in a row do not both count as the
  // first, and a list that was emptied starts with a license again.
  const add = () =>
    change((now) => ({ ...now, certs: [...now.certs, newBidCertificate(now.certs.length > 0 ? "other" : "license")] }));

  // The heading counts certificates with a picture, not cards: of three cards with one still
  // lacking its picture it says 2. An upload that ends after its card was removed changes nothing,
  // because changeCert then finds no certificate with that id.
  return (
    <section className="whole certificates">
      <header>
        <h4>证照与材料（{certs.filter(({ imageId }) => imageId).length} 张）</h4>
        <Button small icon="plus" onClick={onFirstPress(add)}>
          加一张证照
        </Button>
      </header>
      {certs.length === 0 && (
        <p className="muted">
          还没有证照。常见组合：营业执照、开户许可证、法人身份证（正反面各一张）；经办人不是法人时补授权委托书。
        </p>
      )}
      {certs.map((cert) => (
        <article key={cert.id}>
          <CertificateFields
            cert={cert}
            image={images[cert.imageId]}
            isSecret={isSecret(cert)}
            isImporting={pictures.importing.includes(cert.id)}
            onChange={(fields) => changeCert(cert.id, fields)}
            onFile={(file) =>
              pictures.upload(cert.id, file, nameOf(form) || "投标主体", (imageId) => changeCert(cert.id, { imageId }))
            }
            onRemove={() => change((now) => ({ ...now, certs: now.certs.filter(({ id }) => id !== cert.id) }))}
          />
          {isCertExpired(cert, todayDate()) && (
            <p className="bad">这张证照已过期（有效期至 {cert.validTo}），出包前记得换新</p>
          )}
          <Reading
            reading={pictures.readings[cert.id]}
            kind={cert.kind}
            onTake={(text) => {
              // The fields are extracted from the raw text with the kind the card has now, the
              // same way the preview does it, so what is filled in matches what was shown.
              change((now) => fillFromCertificate(now, cert.id, extractCertificateFields(text, cert.kind)));
              // Without its reading the card shows no result any more, so the same text cannot be
              // taken a second time over later corrections.
              pictures.forget(cert.id);
              toast("识别结果已填入表单，请核对后再保存");
            }}
            onIgnore={() => pictures.forget(cert.id)}
          />
        </article>
      ))}
    </section>
  );
}

interface CertificateFieldsProps {
  cert: BidCertificate;
  image: ImageRecord | undefined;
  /** Its number may not be read. */
  isSecret: boolean | undefined;
  isImporting: boolean;
  /**
   * Gets only the fields that were edited. Typing a number sends just no, and the parent merges
   * it, so a picture that arrived meanwhile is kept.
   */
  onChange: (fields: Partial<BidCertificate>) => void;
  onFile: (file: File) => void;
  onRemove: () => void;
}

function CertificateFields(props: CertificateFieldsProps) {
  const { cert, image, isSecret, isImporting, onChange, onFile, onRemove } = props;
  const { kind, no, imageId, validTo, issuedBy } = cert;
  // Gives way to the progress text while an upload runs. The button is disabled for that time, so
  // a second file cannot be chosen for the same certificate.
  const uploadText = imageId ? "重传图片" : "上传图片";
  // A secret number is both masked and read-only, and the two belong together: if the masked text
  // could be edited, onChange would write it over the real number. Without an image record the
  // card still tells a picture that exists but is not at hand from one that was never uploaded, by
  // the imageId alone. Choosing no file leaves everything as it was.
  return (
    <div className="certificate">
      {image ? (
        <img src={image.url} alt={certKindLabel(kind)} />
      ) : (
        <span className="no-picture">{imageId ? "已上传" : "未上传"}</span>
      )}
      <select
        className="input"
        aria-label="证照类型"
        title={CERT_KINDS.find((each) => each.kind === kind)?.hint}
        value={kind}
        onChange={({ target }) => onChange({ kind: target.value as CertificateKind })}
      >
        {CERT_KINDS.map((each) => (
          <option key={each.kind} value={each.kind}>
            {each.label}
          </option>
        ))}
      </select>
      <input
        className="input num"
        aria-label="证件编号"
        placeholder="证件编号（可空）"
        readOnly={isSecret}
        value={isSecret ? maskIdNo(no) : no}
        onChange={({ target }) => onChange({ no: target.value })}
      />
      <DateInput optional label="证照有效期" value={validTo} onChange={(day) => onChange({ validTo: day })} />
      <input
        className="input"
        aria-label="发证机关"
        placeholder="发证机关（可空）"
        value={issuedBy}
        onChange={({ target }) => onChange({ issuedBy: target.value })}
      />
      <FileButton accept="image/*" disabled={isImporting} onFiles={([file]) => file && onFile(file)}>
        {isImporting ? "上传中…" : uploadText}
      </FileButton>
      <Button className="remove" onClick={onFirstPress(onRemove)}>
        移除
      </Button>
    </div>
  );
}

interface ReadingProps {
  reading: CertificateReading | undefined;
  kind: CertificateKind;
  onTake: (text: string) => void;
  onIgnore: () => void;
}

/** What was read on the picture, for the user to check. */
function Reading({ reading, kind, onTake, onIgnore }: ReadingProps) {
  // Has to come before the early return, as a hook must run on every render.
  const { mode } = useApp();
  // Covers a certificate that was never read as well as one whose reading was taken or ignored.
  if (!reading) return null;
  if (reading.status === "reading") {
    // The shop's library, which keeps the picture, lies at the service there.
    const where = mode === "cloud" ? "在本机识别" : "图片不出本机";
    return <p className="muted">{`正在识别证照文字… ${reading.percent}%（${where}）`}</p>;
  }
  if (reading.status === "fail") return <p className="warn">这张没识别出来，请手填（不影响上传与保存）</p>;
  // Worked out on each render from the text and the present kind. Choosing another kind in the
  // card changes the preview at once, without reading the picture again.
  const found = foundCertificateFields(extractCertificateFields(reading.text, kind));
  // Text was recognised but holds no field for this kind. There is nothing to take over, so no
  // buttons are offered.
  if (found.length === 0) return <p className="muted">没识别出可用字段，请手填</p>;
  // The button hands back the whole text and not the listed fields; the parent extracts them again
  // when it fills the form.
  return (
    <Notice
      icon="eye"
      title={`识别出 ${found.length} 项，请核对`}
      actions={
        <>
          <Button small kind="primary" onClick={() => onTake(reading.text)}>
            填入表单
          </Button>
          <Button small onClick={onIgnore}>
            忽略
          </Button>
        </>
      }
    >
      <ul>
        {found.map(({ key, label, value }) => (
          <li key={key}>
            {label}：{value}
          </li>
        ))}
      </ul>
    </Notice>
  );
}
