import { withoutBlanks } from "../../core/basics/texts";
import type { OrderExtract } from "../orderExtract";

// What the service asked before the order is made. Answers go into the order's wishes, and change no number.

type Answers = Readonly<Record<string, string>>;

/** Answers that the document itself gives: of a question's options exactly one stands among its wishes. */
export function automaticAnswers({ brief, questions = [] }: Pick<OrderExtract, "brief" | "questions">): Answers {
  const wishes = withoutBlanks(brief?.requirements.join("") ?? "");
  const found = questions.flatMap(({ id, options }) => {
    const named = options
      .map(({ label }) => label)
      .filter((label) => withoutBlanks(label).length >= 2 && wishes.includes(withoutBlanks(label)));
    return named.length === 1 && named[0] ? [[id, named[0]] as const] : [];
  });
  return Object.fromEntries(found);
}

const answerTo = (answers: Answers, id: string) => answers[id]?.trim() ?? "";

export const unansweredRequired = ({ questions = [] }: Pick<OrderExtract, "questions">, answers: Answers) =>
  questions.some(({ id, required }) => required && answerTo(answers, id) === "");

export function requirementOf(
  requirement: string,
  { questions = [] }: Pick<OrderExtract, "questions">,
  answers: Answers,
): string {
  const answered = questions.map(({ id, question }) => {
    const answer = answerTo(answers, id);
    return answer && `${question} → ${answer}`;
  });
  return [requirement.trim(), ...answered].filter(Boolean).join("\n");
}
