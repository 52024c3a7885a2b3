/** Makes typed text safe inside the backend's filters. Test the answer for emptiness, not the input. */
export const sanitizeSearch = (text: unknown, max = 80) =>
  [...String(text ?? '')]
    .slice(0, max)
    .join('')
    .replace(/[,()*\\%_:]/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();
