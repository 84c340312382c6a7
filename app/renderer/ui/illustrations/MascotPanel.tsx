/*
 * Draws the shop's mascot from constant layers that share one coordinate space, 720 by 640. SVG
 * paints in document order, so the order in which the layers are put together decides what covers
 * what. Both moods are in the markup at all times, and the panel's one property changes just a
 * class around them. The bust reuses the body and the calm mood through a narrower view box, so a
 * change to either shows in both places; the small head has a drawing and a 48-unit grid of its
 * own.
 */
import { BUBBLE_WORDS } from "./bubbleWords";
import { LOGO_LEAF, LOGO_RING } from "./loginLogo";
import "./illustrations.css";

/**
 * colour("mint-line") gives var(--art-mint-line). The name is not checked: without such a custom
 * property there is no error, and the shape takes the fill or stroke it inherits.
 */
const colour = (name: string) => `var(--art-${name})`;

/**
 * Shapes without a fill of their own stay hollow, since the svg around them sets fill to none. The
 * strokes of length .01 appear as round dots only where the line cap is round. Each sheet is
 * turned about a point near its upper edge, close to its peg, so that it seems to hang from there.
 */
const SHOP = (
  <>
    <circle cx="360" cy="318" r="282" fill={colour("wall")} />
    {/* Proofs hung up to dry */}
    <path d="M104 112q92 40 186-4" stroke={colour("mint-line")} strokeWidth="4" />
    <path d="M104 112h.01M290 108h.01" stroke={colour("mint-line")} strokeWidth="11" />
    <g transform="rotate(5 144 136)">
      <rect x="120" y="128" width="48" height="62" rx="5" fill={colour("paper")} />
      <circle cx="144" cy="153" r="13" fill={colour("leaf")} />
      <path d="M132 177h24" stroke={colour("mint-line")} strokeWidth="4" />
    </g>
    <g transform="rotate(-4 228 138)">
      <rect x="204" y="128" width="48" height="62" rx="5" fill={colour("paper")} />
      <path d="M213 162l12-16 8 9 9-13v28h-29z" fill={colour("sand-line")} />
      <path d="M216 180h24" stroke={colour("mint-line")} strokeWidth="4" />
    </g>
    <path d="M143 124v12M228 124v12" stroke={colour("ochre")} strokeWidth="7" />
  </>
);

/**
 * Has to be drawn after the body: the counter's top begins at y 466, while the body reaches down
 * to 508 and would otherwise stand in front of it. The logo is scaled by .25, stroke included, so
 * its width of 32 comes out as 8. The sheet leaving the printer comes after the counter's top
 * because it ends at 472 and laps 6 units over it.
 */
const COUNTER = (
  <>
    <ellipse cx="360" cy="604" rx="268" ry="14" fill={colour("visor")} fillOpacity="0.14" />
    <path d="M112 486h496v96a18 18 0 0 1-18 18H130a18 18 0 0 1-18-18z" fill={colour("deep")} />
    <path d="M112 486h496v16H112z" fill={colour("visor")} fillOpacity="0.3" />
    <g transform="translate(325 516) scale(.25)">
      <path d={LOGO_RING} stroke={colour("mint")} strokeWidth="32" />
      <path d={LOGO_LEAF} fill={colour("mint")} />
    </g>
    <rect x="84" y="466" width="552" height="26" rx="13" fill={colour("sand")} />
    {/* Printer */}
    <path d="M138 336h76l18 18v46H138z" fill={colour("paper")} />
    <path d="M214 336v18h18" fill={colour("mint-line")} />
    <rect x="112" y="384" width="146" height="82" rx="16" fill={colour("steel")} />
    <rect x="112" y="384" width="146" height="30" rx="15" fill={colour("steel-dark")} />
    <circle cx="236" cy="399" r="5" fill={colour("leaf")} />
    <path d="M138 434h94" stroke={colour("visor")} strokeWidth="8" />
    <path d="M146 434h78v38h-78z" fill={colour("paper")} />
    <path d="M158 448h42M158 459h26" stroke={colour("mint-line")} strokeWidth="4" />
    {/* Finished sheets and a plant */}
    <rect x="470" y="450" width="112" height="16" rx="4" fill={colour("sky")} />
    <rect x="476" y="436" width="104" height="14" rx="4" fill={colour("paper")} />
    <rect x="468" y="424" width="110" height="12" rx="4" fill={colour("mint")} />
    <path d="M546 388c-26-6-36-26-32-52 26 6 36 26 32 52z" fill={colour("leaf")} />
    <path d="M546 388c-4-28 6-50 34-60 8 30-6 52-34 60z" fill={colour("mint-line")} />
    <path d="M524 386h46l-6 38h-34z" fill={colour("ochre")} />
  </>
);

/**
 * Torso first, head last, so that the head covers the shoulders and the inner edges of the ears.
 * The head is two rectangles with the same upper edge, 186 and 172 high; the 14 units left over at
 * the bottom form the shade under the chin. Eyes and arms are missing here because they differ
 * between the moods, which are drawn on top.
 */
const BODY = (
  <>
    <rect x="296" y="338" width="128" height="170" rx="46" fill={colour("mint")} />
    <path d="M322 372h76v100h-76z" fill={colour("leaf")} />
    <path d="M342 426h36" stroke={colour("deep")} strokeWidth="4" />
    <path d="M322 374l-10-26M398 374l10-26" stroke={colour("leaf")} strokeWidth="10" />
    <rect x="226" y="236" width="24" height="56" rx="12" fill={colour("mint-line")} />
    <rect x="470" y="236" width="24" height="56" rx="12" fill={colour("mint-line")} />
    <rect x="240" y="172" width="240" height="186" rx="82" fill={colour("mint-low")} />
    <rect x="240" y="172" width="240" height="172" rx="82" fill={colour("mint")} />
    <rect x="272" y="218" width="176" height="98" rx="49" fill={colour("visor")} />
  </>
);

/** An open hand whose wrist is at 0 0 and whose fingers point up. */
const Hand = ({ transform }: { transform: string }) => (
  <g transform={transform} stroke={colour("mint-shade")} strokeWidth="15">
    <path d="M-17-24l-4-20M0-26v-26M17-24l4-20" />
    <rect x="-17" y="-25" width="34" height="24" rx="6" fill={colour("mint-shade")} />
  </g>
);

/** Wrenna with open eyes, waving. */
const MASCOT_SCENE_IMAGE = (
  <>
    <path d="M360 176c-6-38 14-66 58-72 4 40-18 70-58 72z" fill={colour("leaf")} />
    <path d="M328 258v18M392 258v18" stroke={colour("light")} strokeWidth="17" />
    <path d="M348 294q12 9 24 0" stroke={colour("light")} strokeWidth="5" />
    <path d="M412 394q78 2 92-72" stroke={colour("mint-shade")} strokeWidth="26" />
    <Hand transform="translate(506 318) rotate(16) scale(.86)" />
    <path d="M308 394q-40 22-34 62h10" stroke={colour("mint-shade")} strokeWidth="26" />
  </>
);

/** Wrenna with both hands over the eyes. */
const MASCOT_SHY_SCENE_IMAGE = (
  <>
    <path d="M360 176c-24-28-56-30-82-4 26 30 56 32 82 4z" fill={colour("leaf")} />
    <path d="M308 400c-70 6-80-50 6-88M412 400c70 6 80-50-6-88" stroke={colour("mint-shade")} strokeWidth="26" />
    <Hand transform="translate(319 316) rotate(1) scale(1.36)" />
    <Hand transform="translate(401 316) rotate(-1) scale(1.36)" />
  </>
);

/**
 * The words are drawn as paths and need no font, but a screen reader cannot read them, so the
 * label on the svg has to carry the same text. Each path is scaled by .3 and set 34 units further
 * right: the first starts at 464, the second at 498, and a sixth would start at 634, with the
 * bubble ending at 680. The path itself is the React key, so the same word twice would clash.
 */
const MASCOT_BUBBLE_IMAGE = (
  <>
    <path
      d="M474 84h176a30 30 0 0 1 30 30v30a30 30 0 0 1-30 30H506l-32 30v-32a30 30 0 0 1-26-28v-30a30 30 0 0 1 26-30z"
      fill={colour("paper")}
      stroke={colour("mint-line")}
      strokeWidth="3"
    />
    {BUBBLE_WORDS.map((word, index) => (
      <path
        key={word}
        d={word}
        transform={`translate(${464 + index * 34} 114) scale(.3)`}
        stroke={colour("deep")}
        strokeWidth="8.5"
      />
    ))}
  </>
);

/** Wrenna at the shop's counter. While someone types a password, the eyes are covered and a bubble says so. */
export function MascotPanel({ shy }: { shy: boolean }) {
  // Body, counter, mood: the counter hides the lower body, and the arms and hands of the mood come
  // in front of both. Since only the class changes with the property, the elements stay in place
  // and styles can move from one mood to the other. The bubble is an svg of its own with the same
  // view box, so its coordinates fit the scene when the two lie over each other at the same size.
  return (
    <div className={shy ? "mascot shy" : "mascot"}>
      <svg viewBox="0 0 720 640" fill="none" role="img" aria-label="Corvane吉祥物 Wrenna">
        {SHOP}
        {BODY}
        {COUNTER}
        <g className="mascot-calm">{MASCOT_SCENE_IMAGE}</g>
        <g className="mascot-shy">{MASCOT_SHY_SCENE_IMAGE}</g>
      </svg>
      <svg className="mascot-bubble" viewBox="0 0 720 640" fill="none" role="img" aria-label="我绝对不偷看">
        {MASCOT_BUBBLE_IMAGE}
      </svg>
    </div>
  );
}

/** Wrenna greeting, for a place where there is nothing yet. */
export const WrennaBust = () => (
  <svg className="wrenna-bust" viewBox="222 96 304 312" fill="none" strokeLinecap="round" aria-hidden="true">
    {BODY}
    {MASCOT_SCENE_IMAGE}
  </svg>
);

/** Wrenna's head, for small places. */
export const WrennaHead = () => (
  <svg className="wrenna-head" viewBox="0 0 48 48" aria-hidden="true">
    <path d="M24 13c-1-6 2-10 9-11 .5 6-2.5 10-9 11z" fill={colour("leaf")} />
    <rect x="4" y="12" width="40" height="32" rx="14" fill={colour("mint")} />
    <rect x="9" y="19" width="30" height="17" rx="8.5" fill={colour("visor")} />
    <path d="M18 26v3M30 26v3" stroke={colour("light")} strokeWidth="4" strokeLinecap="round" />
  </svg>
);
