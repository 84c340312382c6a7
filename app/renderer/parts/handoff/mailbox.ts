import { isOver, type WaitingSince, waitingNow } from "./waiting";

/** Gets an item; the answer false leaves it to others. */
export type Receive<Item> = (item: Item) => unknown;

/**
 * Carries items to a page that may not be open yet. Whoever listens gets an item at once; one that nobody takes waits
 * until it is asked for, a newer one comes, its life is over or the user signs out.
 */
export function createMailbox<Item>(lifeMs = Number.POSITIVE_INFINITY) {
  const receivers = new Set<Receive<Item>>();
  let waiting: { item: Item; since: WaitingSince; settle(isTaken: boolean): void } | undefined;

  const end = (isTaken: boolean) => {
    waiting?.settle(isTaken);
    waiting = undefined;
  };

  const offer = (receive: Receive<Item>, item: Item) => {
    try {
      return receive(item) !== false;
    } catch (error) {
      console.error("[assistant]", error);
      return false;
    }
  };

  return {
    /** Tells in the end whether somebody took it. */
    publish(item: Item): Promise<boolean> {
      end(false);
      const answers = [...receivers].map((receive) => offer(receive, item));
      if (answers.includes(true)) return Promise.resolve(true);
      return new Promise((settle) => {
        const added = { item, since: waitingNow(), settle };
        waiting = added;
        if (Number.isFinite(lifeMs)) setTimeout(() => waiting === added && end(false), lifeMs);
      });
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
      if (waiting && isOver(waiting.since, lifeMs)) end(false);
      if (!waiting || !fits(waiting.item)) return null;
      const { item } = waiting;
      end(true);
      return item;
    },
  };
}

export type Mailbox<Item> = ReturnType<typeof createMailbox<Item>>;
