import { useEffect, useRef, useState } from "react";

/** Tells in the head of a list that its columns slide, while there are columns to slide to. */
export function SlideHint() {
  const place = useRef<HTMLElement>(null);
  const [slides, setSlides] = useState(false);

  useEffect(() => {
    const scroller = place.current?.closest(".list")?.querySelector(".list-scroll");
    if (!scroller) return;
    const observer = new ResizeObserver(() => setSlides(scroller.scrollWidth > scroller.clientWidth + 1));
    observer.observe(scroller);
    for (const content of scroller.children) observer.observe(content);
    return () => observer.disconnect();
  }, []);

  return (
    <small className="slide-hint" ref={place}>
      {slides && "左右滑动查看更多列"}
    </small>
  );
}
