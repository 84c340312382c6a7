import { Button } from "../../ui/Button";
import { Icon } from "../../ui/icons/Icon";
import { FILE_ROLES, type FileRole, fileRoleLabel } from "../fileRoles";
import { fileSizeText } from "../fileSize";
import type { ExtractSession } from "../session/extractSession";
import { type ExtractFileEntry, fileStatusText } from "../session/extractState";
import { SizeGateNotice } from "./SizeGateNotice";

interface FileRowProps {
  entry: ExtractFileEntry;
  busy: boolean;
  isCurrent: boolean;
  session: ExtractSession;
  pickFiles: () => void;
  onManual: () => void;
}

/** One file of the customer's, and how far its reading has come. */
export function FileRow({ entry, busy, isCurrent, session, pickFiles, onManual }: FileRowProps) {
  const { id, file, kind, kindLabel, pageCount, role, sizeGate, largeConfirmed, previewUrl } = entry;
  const pages = pageCount ? ` · ${pageCount} 页` : "";
  const replace = () => {
    session.removeFile(id);
    pickFiles();
  };
  return (
    <li>
      <span className="thumb">
        {previewUrl ? <img src={previewUrl} alt="" /> : <Icon name={kind === "pdf" ? "pdf" : "file"} size={20} />}
      </span>
      <div>
        <b title={file.name}>{file.name}</b>
        <small>{`${kindLabel} · ${fileSizeText(file.size)}${pages}`}</small>
      </div>
      <FileRoleSelect
        value={role}
        fileName={file.name}
        disabled={busy}
        onChange={(chosen) => session.setFileRole(id, chosen)}
      />
      <FileState entry={entry} />
      <Button
        small
        kind="ghost"
        icon="close"
        aria-label={`移除文件 ${file.name}`}
        disabled={busy}
        onClick={() => session.removeFile(id)}
      />
      {isCurrent && <small className="now">{`${fileRoleLabel(role)} · 当前`}</small>}
      <SizeGateNotice
        gate={sizeGate}
        confirmed={largeConfirmed}
        busy={busy}
        onContinue={() => session.confirmLargeFile(id)}
        onReplace={replace}
        onManual={onManual}
      />
    </li>
  );
}

const TONES = { ready: "", parsing: "run", done: "ok", failed: "bad", cancelled: "" } as const;

function FileState({ entry }: { entry: ExtractFileEntry }) {
  const { status, sizeGate, largeConfirmed } = entry;
  const awaitsAnswer = sizeGate.needsConfirm && !largeConfirmed && status === "ready";
  const tone = sizeGate.blocked ? "bad" : awaitsAnswer ? "warn" : TONES[status];
  const text = fileStatusText(entry);
  return (
    <span className={`state ${tone}`} title={text}>
      {tone === "run" && <i />}
      {tone === "ok" && <Icon name="check" size={15} />}
      <span>{text}</span>
    </span>
  );
}

interface FileRoleSelectProps {
  value: FileRole;
  fileName: string;
  onChange: (role: FileRole) => void;
  disabled: boolean;
}

const FileRoleSelect = ({ value, fileName, onChange, disabled }: FileRoleSelectProps) => (
  <select
    className="input small"
    aria-label={`文件角色：${fileName}`}
    value={value}
    disabled={disabled}
    onChange={(event) => onChange(event.target.value as FileRole)}
  >
    {FILE_ROLES.map(({ key, label }) => (
      <option key={key} value={key}>
        {label}
      </option>
    ))}
  </select>
);
