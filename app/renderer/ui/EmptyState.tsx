import { Icon, type IconName } from "./icons/Icon";

/** Stands where a list would be and says why there is none. */
export function EmptyState({ text, icon = "box" }: { text: string; icon?: IconName }) {
  return (
    <div className="empty">
      <i>
        <Icon name={icon} size={30} />
      </i>
      <p>{text}</p>
    </div>
  );
}
