/** Returns the brightness of a hex color from 0 to 1, or 0.5 for other values. */
export function luminance(color?: string | null): number {
  if (!color?.startsWith('#')) return 0.5;
  const digits = color.slice(1);
  const hexDigits = digits.length === 3 ? digits.replace(/./g, '$&$&') : digits.slice(0, 6);
  if (!/^[0-9a-f]{6}$/i.test(hexDigits)) return 0.5;
  const [red, green, blue] = [0, 2, 4].map(
    (offset) => Number.parseInt(hexDigits.slice(offset, offset + 2), 16) / 255,
  );
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}
