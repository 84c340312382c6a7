/*
 * Subscribes a page to the action bus for just those target types it has handlers for, and passes
 * each action on to the matching handler. An action without a handler is answered with false.
 */
import { useEffect, useEffectEvent } from "react";
import { isActionType, type UiAction } from "../../cloud/ai/assistantActions";
import type { PageKey } from "../../core/pageTitles";
import { actionBus } from "./actionBus";

const TARGET_TYPES = ["openDraft", "prefillForm", "selectTab"] as const;
type TargetType = (typeof TARGET_TYPES)[number];

/** Each answers whether the page took the action. */
type TargetHandlers = { [Type in TargetType]?: (action: UiAction<Type>) => boolean | Promise<boolean> };

/** Lets the assistant act on the page while it is shown. */
export function useActionTarget(page: PageKey, handlers: TargetHandlers): void {
  const handle = useEffectEvent((action: UiAction) => {
    switch (action.type) {
      case "openDraft":
        return handlers.openDraft?.(action) ?? false;
      case "prefillForm":
        return handlers.prefillForm?.(action) ?? false;
      case "selectTab":
        return handlers.selectTab?.(action) ?? false;
      default:
        return false;
    }
  });
  // A string compares by value, so new handler objects with the same types, such as
  // "openDraft,selectTab", cause no new subscription; the effect event still calls the latest
  // handlers.
  const handled = TARGET_TYPES.filter((type) => handlers[type]).join();
  useEffect(() => {
    const types = handled.split(",").filter(isActionType);
    if (types.length > 0) return actionBus.subscribe(page, (action) => handle(action), types);
  }, [page, handled]);
}
