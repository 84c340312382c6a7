/** A rectangle with rounded corners, as path data. */
const box = (x: number, y: number, width: number, height: number, radius = 1.5) => {
  // A quarter circle from the current point to one that lies dx and dy away, each plus or minus
  // the radius. The last flag makes it turn clockwise on the screen, so the signs alone decide
  // which corner it is: both positive is the top right one.
  const corner = (dx: number, dy: number) => `a${radius} ${radius} 0 0 1 ${dx} ${dy}`;
  // The straight part of the top and bottom edges, without the two corners: 17 wide with radius
  // 1.5 leaves 14. A radius above half the width would make it negative and the edge would run
  // backwards.
  const across = width - 2 * radius;
  // The same for the sides: a height of 4 with radius 1 leaves 2.
  const down = height - 2 * radius;
  // Starts behind the top left corner and goes round clockwise. box(8.5, 3, 7, 4, 1) begins with
  // M9.5 3h5, turns with a1 1 0 0 1 1 1 and goes down with v2. Only the first move is absolute, so
  // the result can be put behind any other complete path data. What follows it should begin with
  // an absolute M as well, since a relative command would go on from this box's starting point.
  return (
    `M${x + radius} ${y}h${across}${corner(radius, radius)}v${down}${corner(-radius, radius)}` +
    `h${-across}${corner(-radius, -radius)}v${-down}${corner(radius, -radius)}z`
  );
};

/** A circle, as path data. */
const circle = (x: number, y: number, radius: number) =>
  `M${x - radius} ${y}a${radius} ${radius} 0 1 0 ${2 * radius} 0a${radius} ${radius} 0 1 0 ${-2 * radius} 0z`;

/** A dot thicker than the line: the stroke around a tiny ring, with its middle closed. */
const dot = (x: number, y: number) => `${circle(x, y, 0.6)}M${x} ${y}h.01`;

/**
 * A sheet with its top right corner folded, shared by the file and pdf drawings. The outline
 * starts at the fold, goes down the left side and up the right one to y 8, and the closing z draws
 * the slanted cut back to 13.5 3. The second part adds the flap, 5 down and 5 to the right. Marks
 * placed on the sheet begin with their own absolute M.
 */
const SHEET = "M13.5 3H7a1.5 1.5 0 0 0-1.5 1.5v15A1.5 1.5 0 0 0 7 21h10a1.5 1.5 0 0 0 1.5-1.5V8zM13.5 3v5h5";

/** Line drawings in a 24-unit box, each one path that is stroked and never filled. */
export const ICON_PATHS = {
  dashboard: box(3.5, 3.5, 7, 9.5) + box(3.5, 16, 7, 4.5) + box(13.5, 3.5, 7, 4.5) + box(13.5, 11, 7, 9.5),
  order: `M8.5 5h-2A1.5 1.5 0 0 0 5 6.5V19a1.5 1.5 0 0 0 1.5 1.5h11A1.5 1.5 0 0 0 19 19V6.5A1.5 1.5 0 0 0 17.5 5h-2${box(8.5, 3, 7, 4, 1)}M8.5 12h7M8.5 16h4.5`,
  list: "M4 6.5h16M4 12h16M4 17.5h10",
  box: "M12 3l8 4.5v9L12 21l-8-4.5v-9zM4 7.5l8 4.5 8-4.5M12 12v9",
  truck: `M5 17.5H3.5a1 1 0 0 1-1-1V7a1 1 0 0 1 1-1H14v11.5H9.5M14 9.5h3.6l3.9 4v4h-1.8M14 17.5h1.3${circle(7.25, 17.5, 2.2)}${circle(17.5, 17.5, 2.2)}`,
  cart: `M2.5 4h2.6l2.4 11h10.2L20 7H5.8${dot(9, 19.2)}${dot(16.5, 19.2)}`,
  chart: "M4 4v14.5A1.5 1.5 0 0 0 5.5 20H20M8 15.5l3.5-4.5 3 2.5L19.5 7",
  settings: `M9.8 5.5L10 3h4l.2 2.5 2.3 1.3 2.3-1 2 3.4-2 1.5v2.6l2 1.5-2 3.4-2.3-1-2.3 1.3L14 21h-4l-.2-2.5-2.3-1.3-2.3 1-2-3.4 2-1.5v-2.6l-2-1.5 2-3.4 2.3 1z${circle(12, 12, 2.8)}`,
  user: `${circle(12, 8, 4)}M4.5 20.5c.8-3.9 3.7-6 7.5-6s6.7 2.1 7.5 6`,
  logout: "M10 4H6.5A1.5 1.5 0 0 0 5 5.5v13A1.5 1.5 0 0 0 6.5 20H10M10 12h10M16 8l4 4-4 4",
  plus: "M12 5v14M5 12h14",
  search: `${circle(11, 11, 6.5)}M16 16l4.5 4.5`,
  edit: "M4 20l1-4.2L16.2 4.6a1.9 1.9 0 0 1 2.7 0l.5.5a1.9 1.9 0 0 1 0 2.7L8.2 19zM14 6.8l3.2 3.2",
  trash:
    "M4 6.5h16M9 6.5v-2a1 1 0 0 1 1-1h4a1 1 0 0 1 1 1v2M6 6.5l.9 12.6a1.5 1.5 0 0 0 1.5 1.4h7.2a1.5 1.5 0 0 0 1.5-1.4L18 6.5M10 10.5v6M14 10.5v6",
  download: "M12 4v11.5M7.5 11l4.5 4.5 4.5-4.5M4 20h16",
  pdf: `${SHEET}M9.5 17.5V12h2.3a1.7 1.7 0 0 1 0 3.4H9.5`,
  file: `${SHEET}M9 12.5h6M9 16.5h4`,
  excel: `${box(3.5, 4, 17, 16)}M3.5 9.3h17M3.5 14.7h17M9.5 9.3V20`,
  printer: `M7 8V3.5h10V8M7 17H5a1.5 1.5 0 0 1-1.5-1.5v-6A1.5 1.5 0 0 1 5 8h14a1.5 1.5 0 0 1 1.5 1.5v6A1.5 1.5 0 0 1 19 17h-2M7 14h10v6.5H7z`,
  close: "M6 6l12 12M18 6L6 18",
  check: "M4.5 12.5l5 5L19.5 7",
  back: "M20 12H4M10 6l-6 6 6 6",
  filter: "M4 5h16l-6 7.2v5.3L10 19.5v-7.3z",
  calendar: `${box(3.5, 5, 17, 15.5)}M3.5 10h17M8 3v4M16 3v4`,
  warn: "M10.7 4.3a1.5 1.5 0 0 1 2.6 0l7.9 13.9a1.5 1.5 0 0 1-1.3 2.3H4.1a1.5 1.5 0 0 1-1.3-2.3zM12 9.5V14M12 17.2h.01",
  shield: "M12 3l7.5 2.8v5.7c0 4.6-3 7.9-7.5 9.5-4.5-1.6-7.5-4.9-7.5-9.5V5.8zM8.5 12l2.5 2.5 4.5-5",
  lock: `${box(5, 10.5, 14, 10)}M8 10.5v-3a4 4 0 0 1 8 0v3M12 14.5v2`,
  battery: `${box(2.5, 7.5, 16.5, 9, 2)}M21.5 10.5v3M6.5 11v2M10 11v2M13.5 11v2`,
  copy: `${box(8.5, 8.5, 12, 12)}M5.5 15.5H5A1.5 1.5 0 0 1 3.5 14V5A1.5 1.5 0 0 1 5 3.5h9A1.5 1.5 0 0 1 15.5 5v.5`,
  refresh: "M20 4.5v5h-5M4 19.5v-5h5M19.6 9.5A8 8 0 0 0 5.2 8M4.4 14.5a8 8 0 0 0 14.4 1.5",
  save: "M5 3.5h11L20.5 8v11a1.5 1.5 0 0 1-1.5 1.5H5A1.5 1.5 0 0 1 3.5 19V5A1.5 1.5 0 0 1 5 3.5zM8 3.5v5h7v-5M7 20.5v-7h10v7",
  money: `${circle(12, 12, 8.5)}M8.8 7.5l3.2 4 3.2-4M12 11.5V17M9 11.8h6M9 14.5h6`,
  clock: `${circle(12, 12, 8.5)}M12 7v5l3.2 2`,
  layers: "M12 3.5L20.5 8 12 12.5 3.5 8zM3.5 12l8.5 4.5 8.5-4.5M3.5 16l8.5 4.5 8.5-4.5",
  store:
    "M3.5 8.5L5.5 4h13l2 4.5a2.83 2.83 0 0 1-5.67 0 2.83 2.83 0 0 1-5.66 0 2.83 2.83 0 0 1-5.67 0zM5 11.3v9.2h14v-9.2M9.5 20.5v-5h5v5",
  image: `${box(3.5, 4.5, 17, 15)}${circle(8.5, 9.5, 1.4)}M4 17l4.5-4 3 2.5 4-4.5 5 5`,
  camera: `M5 7.5h2.7L9.2 5h5.6l1.5 2.5H19A1.5 1.5 0 0 1 20.5 9v9a1.5 1.5 0 0 1-1.5 1.5H5A1.5 1.5 0 0 1 3.5 18V9A1.5 1.5 0 0 1 5 7.5z${circle(12, 13.2, 3.3)}`,
  eye: `M2.5 12C4.5 8 8 5.8 12 5.8s7.5 2.2 9.5 6.2c-2 4-5.5 6.2-9.5 6.2S4.5 16 2.5 12z${circle(12, 12, 2.8)}`,
  menu: "M4 6.5h16M4 12h16M4 17.5h16",
  quote: `M3.5 11.4V5A1.5 1.5 0 0 1 5 3.5h6.4a1.5 1.5 0 0 1 1.06.44l7.6 7.6a1.5 1.5 0 0 1 0 2.12l-6.4 6.4a1.5 1.5 0 0 1-2.12 0l-7.6-7.6a1.5 1.5 0 0 1-.44-1.06z${circle(8, 8, 1.1)}`,
  aging:
    "M6 3.5h12M6 20.5h12M7.5 3.5V7c0 2 4.5 3.5 4.5 5s-4.5 3-4.5 5v3.5M16.5 3.5V7c0 2-4.5 3.5-4.5 5s4.5 3 4.5 5v3.5",
  chat: "M5 4.5h14A1.5 1.5 0 0 1 20.5 6v9a1.5 1.5 0 0 1-1.5 1.5h-7L7.5 20.5v-4H5A1.5 1.5 0 0 1 3.5 15V6A1.5 1.5 0 0 1 5 4.5zM8 9h8M8 12.5h5",
  paperclip:
    "M19.5 11.5l-7.8 7.8a4.8 4.8 0 0 1-6.8-6.8l8-8a3.2 3.2 0 0 1 4.5 4.5l-7.9 7.9a1.6 1.6 0 0 1-2.3-2.3l7.3-7.3",
  chevron: "M6 9l6 6 6-6",
  chevronUp: "M6 15l6-6 6 6",
  chevronDoubleUp: "M6 12l6-6 6 6M6 18l6-6 6 6",
  chevronDoubleDown: "M6 6l6 6 6-6M6 12l6 6 6-6",
  more: dot(5.5, 12) + dot(12, 12) + dot(18.5, 12),
} as const satisfies Record<string, string>;

/**
 * Taken from the keys of the table, so a new drawing needs just one entry there. "satisfies"
 * checks that each value is a string and still keeps the exact keys; declaring the table as
 * Record<string, string> would turn this type into plain string, and a misspelt name would
 * compile. Names that arrive at run time are not checked by it: Icon draws "list" for an unknown
 * one, so that key has to stay.
 */
export type IconName = keyof typeof ICON_PATHS;
