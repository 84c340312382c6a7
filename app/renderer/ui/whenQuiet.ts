/**
 * Calls back once no key has been pressed for that long: a dialog that comes by itself would swallow what is being
 * typed. The result calls it off.
 */
export function whenQuiet(milliseconds: number, callback: () => void): () => void {
  let timer: ReturnType<typeof setTimeout>;
  const stop = () => {
    clearTimeout(timer);
    window.removeEventListener("keydown", wait, { capture: true });
  };
  const wait = () => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      stop();
      callback();
    }, milliseconds);
  };
  wait();
  window.addEventListener("keydown", wait, { capture: true });
  return stop;
}
