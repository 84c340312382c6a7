import { isPrivacyRevealed } from "../../../ui/privacy";
import type { Asker } from "../../answers/askOptions";
import type { Panel } from "../panel";

/** The user who asks, with their rights as they are now. */
export function askerOf({ app }: Panel): Asker {
  const { currentUser: user, can, canWrite } = app();
  return { user, can, canWrite, areProfitsMasked: !isPrivacyRevealed() };
}
