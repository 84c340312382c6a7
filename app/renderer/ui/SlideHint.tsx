/** Stands in the head of a list whose columns may slide, and shows while they do: `ListScroll` knows. */
export const SlideHint = () => <small className="slide-hint">左右滑动查看更多列</small>;
