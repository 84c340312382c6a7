import { Button } from "./Button";

interface LoadMoreFooterProps {
  shown: number;
  total: number;
  onMore: () => void;
  unit?: string;
}

/** Tells how much of a long list is on the screen and offers more; nothing once all of it is. */
export function LoadMoreFooter({ shown, total, onMore, unit = "条" }: LoadMoreFooterProps) {
  if (shown >= total) return null;
  return (
    <div className="load-more">
      <small className="muted">{`已显示 ${shown} / ${total} ${unit}（汇总仍按全部 ${total} ${unit}计算）`}</small>
      <Button onClick={onMore}>{`加载更多（还有 ${total - shown} ${unit}）`}</Button>
    </div>
  );
}
