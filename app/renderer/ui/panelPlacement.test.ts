import { expect, test } from "vitest";
import { placePanel, resizePanel, USUAL_SHAPE } from "./panelPlacement";

const view = { width: 1280, height: 840 };
const fieldAt = (top: number, left = 300) => ({ left, right: left + 200, top, bottom: top + 34 });
/** The top edge of a field with so much free height below it, gap and margin taken off. */
const withRoomBelow = (room: number) => fieldAt(view.height - 34 - 14 - room);

test.each([
  ["below its field", fieldAt(100), { left: 300, width: 430, top: 140, maxHeight: 330 }],
  ["below while 200 px are free there", withRoomBelow(200), { top: 632, maxHeight: 200 }],
  ["above with less", withRoomBelow(150), { bottom: 204, maxHeight: 330 }],
  ["inside the window's right edge", fieldAt(100, 1200), { left: 842, width: 430 }],
])("a panel opens %s", (_, field, placement) => {
  expect(placePanel(field, view, 1)).toMatchObject(placement);
});

test("a menu ends where its button does", () => {
  const shape = { ...USUAL_SHAPE, width: 180, endsWithField: true };
  expect(placePanel(fieldAt(100), view, 1, undefined, shape)).toMatchObject({ left: 320, width: 180 });
});

test("a narrow window leaves a margin on both sides, a larger scale a larger panel", () => {
  expect(placePanel(fieldAt(100), { width: 400, height: 840 }, 1)).toMatchObject({ left: 8, width: 384 });
  expect(placePanel(fieldAt(100), view, 2)).toMatchObject({ width: 860, maxHeight: 660 });
});

test("a remembered size is kept where it is larger in width, and cut to the room in height", () => {
  expect(placePanel(fieldAt(100), view, 1, { width: 500, height: 400 })).toMatchObject({ width: 500, height: 400 });
  expect(placePanel(fieldAt(100), view, 1, { width: 350, height: 200 })).toMatchObject({ width: 430, height: 200 });
  expect(placePanel(withRoomBelow(250), view, 1, { width: 500, height: 400 })).toMatchObject({ height: 250 });
});

test("a panel cannot be dragged smaller than its smallest size or out of the window", () => {
  const start = { left: 300, top: 140, width: 430, height: 330 };
  expect(resizePanel(start, { x: -900, y: -900 }, view, 1)).toMatchObject({ width: 320, height: 170 });
  expect(resizePanel(start, { x: 900, y: 900 }, view, 1)).toMatchObject({ left: 300, width: 972, height: 692 });
});
