/**
 * Removes characters with a special meaning in the backend's filters. Check the result for emptiness, not the
 * input.
 */
export const sanitizeSearch = (text: unknown, max = 80) =>
  [...String(text ?? '')]
    .slice(0, max)
    .join('')
    .replace(/[,()*\\%_:]/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();
