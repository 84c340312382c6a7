import { readSentence } from "../../../../core/reading/readSentence";
import { mattersOf } from "../../../answers/intents/matters";
import { shopWords } from "../../../answers/shopWords";
import type { Step } from "../turn";

/** Has these steps answer the matters of a message one after the other, each with its own card. */
export const eachMatter =
  (steps: readonly Step[]): Step =>
  async (turn) => {
    const { panel, question, files } = turn;
    const isTyped = panel.desktop && files.length === 0;
    const matters = isTyped ? mattersOf(readSentence(question, shopWords(panel.app()))) : [question];
    let isAnswered = false;
    for (const matter of matters) {
      const own = matters.length > 1 ? { ...turn, question: matter, typed: matter } : turn;
      for (const step of steps) {
        isAnswered = await step(own);
        if (isAnswered || !turn.isCurrent()) break;
      }
    }
    return isAnswered;
  };
