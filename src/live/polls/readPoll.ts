/** What was typed, without what stayed empty. */
export const readPoll = (question: string, options: readonly string[]) => ({
  question: question.trim(),
  options: options.map((option) => option.trim()).filter(Boolean),
});
