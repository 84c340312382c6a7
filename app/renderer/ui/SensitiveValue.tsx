import { type CSSProperties, createContext, useContext, useState, useSyncExternalStore } from "react";
import { formatValueByKind, type ValueKind } from "../core/basics/valueKinds";
import { Icon } from "./icons/Icon";
import { hasPrivacyPin, isPrivacyRevealed, privacyVersion, revealPrivacy, subscribePrivacy } from "./privacy";
import { ViewPasswordDialog } from "./ViewPasswordDialog";

const REVEAL_BY_CLICK_MS = 10_000;

/** Whether the signed-in user owns the shop. Only owners may uncover amounts. */
export const OwnerContext = createContext(false);

interface SensitiveValueProps {
  value: number;
  kind?: ValueKind;
  digits?: 0 | 1 | 2 | 3;
  /** False when the user lacks the capability for this figure. */
  allowed?: boolean;
  /** Colours the amount once it shows: red dots would tell a loss. */
  className?: string;
  style?: CSSProperties;
  title?: string;
  /** One of many in a list: Tab passes it by, since each of them uncovers all. */
  isListed?: boolean;
}

/** An owner-only amount: covered until the owner uncovers all of them for a short while. */
export function SensitiveValue({
  value,
  kind = "money",
  digits = 2,
  allowed = true,
  className,
  style,
  title,
  isListed,
}: SensitiveValueProps) {
  useSyncExternalStore(subscribePrivacy, privacyVersion);
  const isOwner = useContext(OwnerContext);
  const [asking, setAsking] = useState(false);
  const ownerOnly = { className: "covered", style, title: "仅店主可查看" };

  if (!allowed) return <span {...ownerOnly}>***</span>;
  if (isPrivacyRevealed()) {
    return (
      <span className={className} style={style} title={title}>
        {formatValueByKind(value, kind, digits)}
      </span>
    );
  }
  if (!isOwner) {
    return (
      <span {...ownerOnly} role="img" aria-label="敏感金额，仅店主可查看">
        ***
      </span>
    );
  }
  return (
    <>
      <button
        type="button"
        className="covered sensitive-value"
        style={style}
        tabIndex={isListed ? -1 : undefined}
        title={title || "点击查看毛利 / 净利润；离开页面或失焦会自动隐藏"}
        aria-label="查看敏感金额（点击后显示，离开页面自动隐藏）"
        onClick={() => (hasPrivacyPin() ? setAsking(true) : revealPrivacy(REVEAL_BY_CLICK_MS))}
      >
        ••••
        <Icon name="eye" size={12} />
      </button>
      {asking && <ViewPasswordDialog onClose={() => setAsking(false)} />}
    </>
  );
}
