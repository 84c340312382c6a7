import type { Pieces } from "../../../core/basics/pieces";
import type { AppStore } from "../../../state/appStore";

export { NewOrder as default } from "./NewOrder";

/** Who asks first waits until all orders are noted by their ids and by their numbers. */
export function* sumAhead({ latest, isCodeGiven }: AppStore): Pieces {
  latest("orders", "");
  yield;
  isCodeGiven("");
}
