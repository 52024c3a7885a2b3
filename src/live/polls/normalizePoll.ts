/** What was typed, without what stayed empty or stands there twice. */
export const normalizePoll = (question: string, options: readonly string[]) => ({
  question: question.trim(),
  options: [...new Set(options.map((option) => option.trim()).filter(Boolean))],
});
