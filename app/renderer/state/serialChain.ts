/** Runs work strictly one after the other; a failure reaches only the caller of that work. */
export type RunSerialized = <Result>(work: () => Promise<Result>) => Promise<Result>;

export function createSerialChain(): RunSerialized {
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const result = last.then(work, work);
    last = result.catch(() => {});
    return result;
  };
}
