/** The middle of several runs, in milliseconds. */
export async function medianOf(run: () => unknown, runs = 7): Promise<number> {
  const times: number[] = [];
  for (let index = 0; index <= runs; index++) {
    const start = performance.now();
    await run();
    // The first run only warms up.
    if (index > 0) times.push(performance.now() - start);
  }
  times.sort((a, b) => a - b);
  return times[Math.floor(times.length / 2)] ?? 0;
}

/** Prints one line: the time, and how many times a plain loop over the same records it takes. */
export function report(name: string, milliseconds: number, plainLoop?: number): void {
  const ratio = plainLoop ? `${(milliseconds / plainLoop).toFixed(1)} ×` : "";
  console.log(`${name.padEnd(44)}${milliseconds.toFixed(2).padStart(10)} ms${ratio.padStart(12)}`);
}
