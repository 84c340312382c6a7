/** Gets an item; the answer false leaves it to others. */
export type Receive<Item> = (item: Item) => unknown;

/**
 * Carries items to a page that may not be open yet. Whoever listens gets an item at once; one that nobody takes waits
 * until it is asked for, a newer one comes or its life is over.
 */
export function createMailbox<Item>(lifeMs = Number.POSITIVE_INFINITY) {
  const receivers = new Set<Receive<Item>>();
  let waiting: { item: Item; at: number } | undefined;

  const offer = (receive: Receive<Item>, item: Item) => {
    try {
      return receive(item) !== false;
    } catch (error) {
      console.error("[assistant]", error);
      return false;
    }
  };

  return {
    publish(item: Item): void {
      const answers = [...receivers].map((receive) => offer(receive, item));
      waiting = answers.includes(true) ? undefined : { item, at: Date.now() };
    },

    /** The result ends it. What waits already is not handed over: a page takes it when it opens. */
    subscribe(receive: Receive<Item>): () => void {
      receivers.add(receive);
      return () => {
        receivers.delete(receive);
      };
    },

    /** Gives the waiting item once. One that does not fit goes on waiting. */
    take(fits: (item: Item) => boolean = () => true): Item | null {
      if (waiting && Date.now() - waiting.at > lifeMs) waiting = undefined;
      if (!waiting || !fits(waiting.item)) return null;
      const { item } = waiting;
      waiting = undefined;
      return item;
    },

    clear(): void {
      waiting = undefined;
    },
  };
}

export type Mailbox<Item> = ReturnType<typeof createMailbox<Item>>;
