/** The number as a box shows it: 0 is an empty box, as is what an old record lacks. */
export const textOfNumber = (value: number) => (value ? String(value) : "");

/** The number that a text stands for; an unfinished one ("", "-", ".") stands for 0. */
export const numberOfText = (text: string) => Number(text) || 0;

/** Whether a text is a number or may become one by typing on. */
export const isNumberText = (text: string, allowNegative: boolean) =>
  (allowNegative ? /^-?[0-9]*\.?[0-9]*$/ : /^[0-9]*\.?[0-9]*$/).test(text);
