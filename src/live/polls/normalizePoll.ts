/** Trims the question and removes empty and duplicate options. */
export const normalizePoll = (question: string, options: readonly string[]) => ({
  question: question.trim(),
  options: [...new Set(options.map((option) => option.trim()).filter(Boolean))],
});
