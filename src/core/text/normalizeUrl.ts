/** Adds a missing "https://", and extracts the link from pasted text. */
export const normalizeUrl = (input: string) => {
  const text = input.trim();
  const pastedUrl = text.split(/\s+/).find((word) => /^(https?:\/\/|www\.)/i.test(word));
  // A full stop after the link belongs to the sentence, not to the URL.
  const link = pastedUrl?.replace(/[.,;!]+$/, '') ?? text;
  return !link || /^[a-z][a-z\d+-]*:/i.test(link) ? link : `https://${link}`;
};
