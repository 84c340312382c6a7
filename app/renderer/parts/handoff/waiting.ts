import { currentSession } from "../../cloud/session";

/** When something began to wait, and for whom: a sign-out or a shop switch begins another session. */
export interface WaitingSince {
  at: number;
  session: number;
}

export const waitingNow = (): WaitingSince => ({ at: Date.now(), session: currentSession() });

/** Whether it has waited longer than that, or for a user or a shop that is no longer signed in. */
export const isOver = ({ at, session }: WaitingSince, lifeMs: number) =>
  session !== currentSession() || Date.now() - at > lifeMs;
