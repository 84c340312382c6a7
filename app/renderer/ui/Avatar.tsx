interface AvatarProps {
  name: string;
  /** Stands for somebody without a name. */
  fallback: string;
}

/** The first character of a name in a circle. */
export const Avatar = ({ name, fallback }: AvatarProps) => (
  <span className="avatar" aria-hidden="true">
    {Array.from(name.trim())[0] ?? fallback}
  </span>
);
