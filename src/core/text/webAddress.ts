/** People leave out how a web address begins; without it the link would open nothing. */
export const webAddress = (typed: string) => {
  const text = typed.trim();
  return !text || /^[a-z][a-z\d+-]*:/i.test(text) ? text : `https://${text}`;
};
