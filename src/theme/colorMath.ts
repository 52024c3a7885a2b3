/** Parses "#rgb", "#rrggbb", "#rrggbbaa", "rgb(…)" and "rgba(…)". Returns opaque black for anything else. */
export function parseColor(c: string): [number, number, number, number] {
  if (c.startsWith('#')) {
    const digits = c.slice(1);
    const full = digits.length < 6 ? digits.replace(/./g, '$&$&') : digits;
    const at = (i: number) => Number.parseInt(full.slice(i, i + 2), 16) || 0;
    return [at(0), at(2), at(4), full.length === 8 ? at(6) / 255 : 1];
  }
  const parts = c
    .match(/^rgba?\(([^)]+)\)$/)?.[1]
    .split(',')
    .map(Number);
  if (!parts || parts.length < 3 || parts.some(Number.isNaN)) return [0, 0, 0, 1];
  return [parts[0], parts[1], parts[2], parts[3] ?? 1];
}

/** Returns the colour with its opacity multiplied by `a`. */
export function alpha(c: string, a: number) {
  const [r, g, b, opacity] = parseColor(c);
  return `rgba(${r},${g},${b},${Math.round(opacity * a * 1000) / 1000})`;
}

/** Blends `top` over an opaque background. Returns "#rrggbb". */
export function blendOver(top: string, background: string) {
  const [r, g, b, a] = parseColor(top);
  const bottom = parseColor(background);
  const mix = [r, g, b].map((v, i) => Math.round(v * a + bottom[i] * (1 - a)));
  return `#${mix.map((v) => v.toString(16).padStart(2, '0')).join('')}`;
}

const channel = (v: number) => {
  const fraction = v / 255;
  return fraction <= 0.03928 ? fraction / 12.92 : ((fraction + 0.055) / 1.055) ** 2.4;
};

export const relativeLuminance = (c: string) => {
  const [r, g, b] = parseColor(c);
  return 0.2126 * channel(r) + 0.7152 * channel(g) + 0.0722 * channel(b);
};

export const contrast = (a: string, b: string) => {
  const [x, y] = [relativeLuminance(a), relativeLuminance(b)];
  return (Math.max(x, y) + 0.05) / (Math.min(x, y) + 0.05);
};

/** Returns black or white, whichever has more contrast on a solid colour. */
export const on = (c: string) => (contrast('#000000', c) >= contrast('#ffffff', c) ? '#000000' : '#ffffff');

/**
 * Makes a colour readable as text: mixes it with the theme's text colour until its contrast is sufficient on
 * all backgrounds.
 */
export function readableColor(c: string, backgrounds: string[], text: string) {
  const base = blendOver(c, backgrounds[0]);
  for (let step = 0; step < 20; step++) {
    const mixed = blendOver(alpha(text, step * 0.05), base);
    if (backgrounds.every((background) => contrast(mixed, background) >= 4.7)) return mixed;
  }
  return text;
}
