import { Icon, type IconName } from "../../icons/Icon";
import { ICON_PATHS } from "../../icons/iconPaths";

const ICON_NAMES = Object.keys(ICON_PATHS) as IconName[];

export const title = "图标";

/** Every line icon in the sizes that the screens use. */
export function Icons() {
  return (
    <div
      className="card padded"
      style={{ display: "grid", gridTemplateColumns: "repeat(auto-fill, minmax(17rem, 1fr))" }}
    >
      {ICON_NAMES.map((name) => (
        <div key={name} className="row">
          <Icon name={name} size={32} />
          <Icon name={name} />
          <Icon name={name} size={16} />
          <small>{name}</small>
        </div>
      ))}
    </div>
  );
}
