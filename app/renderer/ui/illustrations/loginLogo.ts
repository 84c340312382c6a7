/** The mark's two shapes in the logo's box: an open "C", stroked 32 units wide, and the leaf in its opening. */
export const LOGO_RING = "M199 191a76 76 0 1 1-49-125";
export const LOGO_LEAF = "M158 143c-10-44 14-82 70-88 6 52-20 86-70 88z";

// On a tile of its own the mark stands out on light and dark grounds alike.
const LOGO = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 283.46 283.46">
<rect width="283.46" height="283.46" rx="68" fill="#2a7d3f"/>
<path d="${LOGO_RING}" fill="none" stroke="#c9efc8" stroke-width="32" stroke-linecap="round"/>
<path d="${LOGO_LEAF}" fill="#c9efc8"/>
</svg>`;

/** The product's logo, carried inside the program so that the first screen loads no file for it. */
export const LOGIN_LOGO_IMAGE = `data:image/svg+xml,${encodeURIComponent(LOGO)}`;
