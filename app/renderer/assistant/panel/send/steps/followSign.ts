/*
 * Answers a question about the newest sign estimate in the conversation; without an estimate, with
 * files attached or without a fitting reply, the turn passes on.
 */
import { followUpSign } from "../../../tasks/signs/signFollowUp";
import { give } from "../answer";
import type { Step } from "../turn";

/** Goes on with the shop sign that was estimated last. */
export const followSign: Step = (turn) => {
  const { panel, question, files } = turn;
  const { messages } = panel.conversation.state;
  const signage = [...messages].reverse().find(({ answer }) => answer?.signage)?.answer?.signage;
  const reply = signage && files.length === 0 && followUpSign(question, signage, panel.app().products);
  return reply ? give(turn, reply) : false;
};
