import { isOutcomeUnknown } from "../cloud/cloudError";

const NOBODY_KNOWS = "没有收到服务器的答复，不知道是否已经开通；请检查网络后再试一次，会先核对，不会重复开通";

/**
 * Gives a way to have the service make something that it must not make twice. When the answer was lost, `look` tells
 * what was made after all, at once and before every further try.
 */
export function createMakeOnce<Made>() {
  let lookFirst: (() => Promise<Made | undefined>) | undefined;

  return async (make: () => Promise<Made>, look: () => Promise<Made | undefined>): Promise<Made> => {
    const tryToLook = async () => {
      const found = await lookFirst?.().catch((error) => {
        // A refusal has a reason of its own, such as a sign-in that has ended.
        throw isOutcomeUnknown(error) ? new Error(NOBODY_KNOWS) : error;
      });
      if (found) lookFirst = undefined;
      return found;
    };
    const earlier = await tryToLook();
    if (earlier) return earlier;
    try {
      const made = await make();
      lookFirst = undefined;
      return made;
    } catch (error) {
      if (!isOutcomeUnknown(error)) throw error;
      lookFirst ??= look;
      const found = await tryToLook();
      if (!found) throw error;
      return found;
    }
  };
}
