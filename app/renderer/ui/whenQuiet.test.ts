import { expect, onTestFinished, test, vi } from "vitest";
import { whenQuiet } from "./whenQuiet";

test("a dialog waits until nobody types, and comes once", () => {
  vi.useFakeTimers();
  vi.stubGlobal("window", new EventTarget());
  onTestFinished(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });
  const pressKey = () => window.dispatchEvent(new Event("keydown"));
  const [show, calledOff] = [vi.fn(), vi.fn()];
  whenQuiet(1000, show);
  whenQuiet(1000, calledOff)();
  for (let keys = 0; keys < 5; keys++) {
    vi.advanceTimersByTime(900);
    pressKey();
  }
  expect(show).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1000);
  pressKey();
  vi.advanceTimersByTime(5000);
  expect(show).toHaveBeenCalledOnce();
  expect(calledOff).not.toHaveBeenCalled();
});
