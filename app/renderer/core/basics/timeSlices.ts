/** Long enough for work to get on, short enough for a key press to be answered at once. */
const SLICE_MS = 12;

/**
 * Gives a function to await between the steps of long work: the window draws and answers there, whenever the
 * work has held it for a moment.
 */
export function createTimeSlices(): () => Promise<void> | undefined {
  let start = performance.now();
  return () => {
    if (performance.now() - start < SLICE_MS) return undefined;
    return nextTask().then(() => {
      start = performance.now();
    });
  };
}

/** A timer would do the same, but in a minimised window it waits a whole second. */
function nextTask(): Promise<void> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
}
