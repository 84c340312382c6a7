import type { ReactNode } from "react";
import { DEFAULT_ACCOUNTS } from "../../../core/accounts";
import { account } from "../../../core/records/samples/money";
import type { AppStore } from "../../../state/appStore";
import { AppContext } from "../../../state/useApp";

// For the gallery: the shop that the cards are drawn in.

const ACCOUNTS = DEFAULT_ACCOUNTS.map((fields, index) => account({ ...fields, id: `acc_${index + 1}` }));
const STORE = { accounts: ACCOUNTS, orders: [], expenses: [], latest: () => undefined } as unknown as AppStore;
const HANDLE = { getSnapshot: () => STORE, subscribe: () => () => undefined, start: () => () => undefined };

interface ShowcaseProps {
  /** Each with the state that it shows. */
  cards: Readonly<Record<string, ReactNode>>;
}

/** Cards as wide as the assistant's panel is on a small and on a large screen. */
export const Showcase = ({ cards }: ShowcaseProps) => (
  <AppContext.Provider value={HANDLE}>
    {[370, 490].map((width) => (
      <div key={width} className="row" style={{ alignItems: "flex-start", gap: "var(--s4)" }}>
        {Object.entries(cards).map(([state, card]) => (
          <div key={state} style={{ width }}>
            <p className="muted">{state}</p>
            {card}
          </div>
        ))}
      </div>
    ))}
  </AppContext.Provider>
);
