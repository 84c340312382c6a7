import type { ReactNode } from "react";

interface TagProps {
  tone?: "ok" | "info" | "warn" | "bad";
  /** The ordinary case in a list: a word in its colour, without a ground. Only the exception is filled. */
  quiet?: boolean;
  children: ReactNode;
}

/** A state in one word. */
export const Tag = ({ tone, quiet, children }: TagProps) => (
  <span className={["tag", tone, quiet && "quiet"].filter(Boolean).join(" ")}>{children}</span>
);

/** Whether something may still be chosen elsewhere: accounts, products, staff. */
export const ActiveTag = ({ active }: { active: boolean }) => (active ? <Tag quiet>启用</Tag> : <Tag>停用</Tag>);
