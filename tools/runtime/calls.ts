/** One end of the line between the host process and the program that drives its window. */
export type Line = {
  send(message: unknown): void;
  onMessage(listener: (message: Message) => void): void;
};

type Message = { call: string; id: number; values: unknown[] } | { answer: number; value?: unknown; error?: string };

// biome-ignore lint/suspicious/noExplicitAny: each side knows the signatures of the other's operations.
type Operations = Record<string, (...values: any[]) => unknown>;

/** Offers the operations to the other end and gives the way to call the operations there. */
export function connect<Remote extends Operations>(line: Line, operations: Operations) {
  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  let calls = 0;

  line.onMessage(async (message) => {
    if ("answer" in message) {
      const caller = waiting.get(message.answer);
      waiting.delete(message.answer);
      if (message.error === undefined) caller?.resolve(message.value);
      else caller?.reject(new Error(message.error));
      return;
    }
    try {
      line.send({ answer: message.id, value: await operations[message.call]?.(...message.values) });
    } catch (error) {
      line.send({ answer: message.id, error: error instanceof Error ? error.message : String(error) });
    }
  });

  return <Name extends keyof Remote & string>(name: Name, ...values: Parameters<Remote[Name]>) =>
    new Promise<Awaited<ReturnType<Remote[Name]>>>((resolve, reject) => {
      calls += 1;
      waiting.set(calls, { resolve: resolve as (value: unknown) => void, reject });
      line.send({ call: name, id: calls, values });
    });
}
