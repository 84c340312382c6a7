import type { ReactNode } from "react";
import "./illustrations.css";

const RECEIPT = "M8 7a4 4 0 0 1 4-4h18a4 4 0 0 1 4 4v36l-4.333-3-4.333 3L21 40l-4.333 3-4.334-3L8 43z";
const RECEIPT_TOP = "M8 7a4 4 0 0 1 4-4h18a4 4 0 0 1 4 4v5H8z";

const line = (d: string, colour: string, width = 2.6) => (
  <path d={d} stroke={`var(--art-${colour})`} strokeWidth={width} strokeLinecap="round" strokeLinejoin="round" />
);

/** The coloured pictures of the dashboard in a 48-unit box, in the order in which their shapes are laid on. */
export const QUICK_ART = {
  new: (
    <>
      <path d={RECEIPT} fill="var(--art-mint)" />
      <path d={RECEIPT_TOP} fill="var(--art-deep)" />
      {line("M14 20h14M14 26.5h8", "mint-line")}
      <circle cx="34.5" cy="33.5" r="10" fill="var(--art-deep)" />
      {line("M34.5 29v9M30 33.5h9", "light")}
    </>
  ),
  income: (
    <>
      <rect x="4" y="18" width="40" height="26" rx="6" fill="var(--art-mint)" />
      <path d="M4 24a6 6 0 0 1 6-6h28a6 6 0 0 1 6 6v2H4z" fill="var(--art-deep)" />
      <path d="M44 28.5v8H34a4 4 0 0 1 0-8z" fill="var(--art-deep)" />
      {line("M24 3v18M17.5 15l6.5 6.5 6.5-6.5", "leaf", 3.2)}
    </>
  ),
  expense: (
    <>
      <path d={RECEIPT} fill="var(--art-sand)" />
      {line("M14 12h14M14 18.5h8", "sand-line")}
      <circle cx="34.5" cy="33.5" r="10" fill="var(--art-ochre)" />
      {line("M30 33.5h9M35.5 30l3.5 3.5-3.5 3.5", "light")}
    </>
  ),
  receivable: (
    <>
      <path d="M12 6h24v6c0 7-8 8.5-8 12s8 5 8 12v6H12v-6c0-7 8-8.5 8-12s-8-5-8-12z" fill="var(--art-sand)" />
      <path d="M15 14h18c-1.5 4-6.5 5.5-8 8.5h-2c-1.5-3-6.5-4.5-8-8.5z" fill="var(--art-sand-line)" />
      <path d="M15 40c0-5 5-6 9-9.5 4 3.5 9 4.5 9 9.5z" fill="var(--art-sand-line)" />
      {line("M10 6h28M10 42h28", "ochre", 4.4)}
    </>
  ),
  report: (
    <>
      <rect x="4" y="6" width="40" height="36" rx="6" fill="var(--art-sky)" />
      {line("M14 35v-6M24 35V25M34 35V21", "blue-soft", 5)}
      {line("M11 21l8-5 6 3 11-8", "blue", 2.8)}
    </>
  ),
  order: (
    <>
      <rect x="17" y="8" width="25" height="33" rx="5" fill="var(--art-leaf)" transform="rotate(9 29 24)" />
      <path d={RECEIPT} fill="var(--art-mint)" />
      {line("M14 12h14M14 19h14M14 26h8", "deep")}
    </>
  ),
  assistant: (
    <>
      <path d="M24 13c-1-6 2-10 9-11 .5 6-2.5 10-9 11z" fill="var(--art-leaf)" />
      <rect x="4" y="12" width="40" height="32" rx="14" fill="var(--art-mint)" />
      <rect x="9" y="19" width="30" height="17" rx="8.5" fill="var(--art-visor)" />
      {line("M18 26v3M30 26v3", "light", 4)}
    </>
  ),
} as const satisfies Record<string, ReactNode>;

export type QuickArtName = keyof typeof QUICK_ART;

interface QuickArtProps {
  name: QuickArtName;
  /** Edge length in pixels at interface scale 1. */
  size?: number;
}

/** One of the dashboard's coloured pictures. */
export function QuickArt({ name, size = 40 }: QuickArtProps) {
  const edge = `${size / 12}rem`;
  return (
    <svg width={edge} height={edge} viewBox="0 0 48 48" fill="none" aria-hidden="true">
      {QUICK_ART[name]}
    </svg>
  );
}
