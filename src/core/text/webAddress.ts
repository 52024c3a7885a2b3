/** People leave out how a web address begins, and paste the words it came with: the link would open nothing. */
export const webAddress = (typed: string) => {
  const text = typed.trim();
  const link = text.split(/\s+/).find((word) => /^(https?:\/\/|www\.)/i.test(word)) ?? text;
  return !link || /^[a-z][a-z\d+-]*:/i.test(link) ? link : `https://${link}`;
};
