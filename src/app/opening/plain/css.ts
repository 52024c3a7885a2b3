type Style = Record<string, any>;
type Styles = Style | Styles[] | null | undefined | false | '' | 0;

export function flatten(style: Styles): Style {
  if (!style) return {};
  return Array.isArray(style) ? Object.assign({}, ...style.map(flatten)) : style;
}

const HORIZONTAL_SIDES = ['Left', 'Right'];
const VERTICAL_SIDES = ['Top', 'Bottom'];
const CORNERS = [
  'borderTopLeftRadius',
  'borderTopRightRadius',
  'borderBottomLeftRadius',
  'borderBottomRightRadius',
];
const sides = (before: string, sideNames: string[], after = '') =>
  sideNames.map((end) => before + end + after);

/** Longhand properties of each shorthand. A longhand wins in any order. */
const SHORTHANDS: Record<string, string[]> = {
  inset: ['top', 'right', 'bottom', 'left'],
  borderRadius: CORNERS,
};
for (const box of ['padding', 'margin']) {
  SHORTHANDS[box] = sides(box, [...HORIZONTAL_SIDES, ...VERTICAL_SIDES]);
  SHORTHANDS[`${box}Horizontal`] = sides(box, HORIZONTAL_SIDES);
  SHORTHANDS[`${box}Vertical`] = sides(box, VERTICAL_SIDES);
}
for (const what of ['Width', 'Color', 'Style'])
  SHORTHANDS[`border${what}`] = sides('border', [...HORIZONTAL_SIDES, ...VERTICAL_SIDES], what);

const UNITLESS = /^(flex|opacity|zIndex|fontWeight|aspectRatio|WebkitLineClamp|order)/;
/** Properties that the static page leaves out, such as animations and shadows. */
const IGNORED = /^(animation|transition|willChange|shadow|elevation|textAlignVertical|includeFontPadding)/;

const transformText = (transform: Style[]) =>
  transform
    .flatMap((entry) => Object.entries(entry))
    .map(
      ([name, value]) =>
        `${name}(${name.startsWith('translate') && typeof value === 'number' ? `${value}px` : value})`,
    )
    .join(' ');

function value(name: string, styleValue: any) {
  if (name === 'transform' && Array.isArray(styleValue)) return transformText(styleValue);
  if (Array.isArray(styleValue)) return styleValue.join(' ');
  return typeof styleValue === 'number' && !UNITLESS.test(name) ? `${styleValue}px` : styleValue;
}

const toKebabCase = (name: string) =>
  name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`).replace(/^webkit/, '-webkit');

/** Returns false for values that could add other declarations, because some colors come from event data. */
const isSingleValue = (text: string) => !/[;{}]|\/\*/.test(text);

/** Converts a React Native style to inline CSS. */
export function css(style: Styles): string {
  const flatStyle = { ...flatten(style) };
  // Endless animations stay at their first frame.
  if (flatStyle.animationIterationCount === 'infinite') {
    const [{ from, '0%': start = from }] = flatStyle.animationKeyframes;
    Object.assign(flatStyle, start);
  }
  const all: Style = {};
  const addProperty = (name: string, propertyValue: unknown) => {
    // `none` lets taps through texts to the control below. The other values don't exist in CSS.
    const isIgnored = IGNORED.test(name) || (name === 'pointerEvents' && propertyValue !== 'none');
    if (propertyValue !== undefined && propertyValue !== null && !isIgnored) all[name] = propertyValue;
  };
  for (const name in SHORTHANDS) for (const part of SHORTHANDS[name]) addProperty(part, flatStyle[name]);
  for (const name in flatStyle) if (!SHORTHANDS[name]) addProperty(name, flatStyle[name]);
  return Object.entries(all)
    .map(([name, propertyValue]) => [
      toKebabCase(name),
      name === 'flex' ? `${propertyValue} 1 0%` : String(value(name, propertyValue)),
    ])
    .filter(([, text]) => isSingleValue(text))
    .map((pair) => `${pair.join(':')};`)
    .join('');
}
