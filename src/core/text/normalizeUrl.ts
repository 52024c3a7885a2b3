/** People leave out how a web address begins, and paste the words it came with: the link would open nothing. */
export const normalizeUrl = (input: string) => {
  const text = input.trim();
  const pastedUrl = text.split(/\s+/).find((word) => /^(https?:\/\/|www\.)/i.test(word));
  // Where a sentence ends with it, its full stop would lead to another page.
  const link = pastedUrl?.replace(/[.,;!]+$/, '') ?? text;
  return !link || /^[a-z][a-z\d+-]*:/i.test(link) ? link : `https://${link}`;
};
