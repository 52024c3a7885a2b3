type Style = Record<string, any>;
type Styles = Style | Styles[] | null | undefined | false | '' | 0;

export function flatten(style: Styles): Style {
  if (!style) return {};
  return Array.isArray(style) ? Object.assign({}, ...style.map(flatten)) : style;
}

const ACROSS = ['Left', 'Right'];
const UPRIGHT = ['Top', 'Bottom'];
const CORNERS = [
  'borderTopLeftRadius',
  'borderTopRightRadius',
  'borderBottomLeftRadius',
  'borderBottomRightRadius',
];
const sides = (before: string, ends: string[], after = '') => ends.map((end) => before + end + after);

/** Names that stand for several: what is named more closely wins, wherever it stands. */
const SEVERAL: Record<string, string[]> = {
  inset: ['top', 'right', 'bottom', 'left'],
  borderRadius: CORNERS,
};
for (const box of ['padding', 'margin']) {
  SEVERAL[box] = sides(box, [...ACROSS, ...UPRIGHT]);
  SEVERAL[`${box}Horizontal`] = sides(box, ACROSS);
  SEVERAL[`${box}Vertical`] = sides(box, UPRIGHT);
}
for (const what of ['Width', 'Color', 'Style'])
  SEVERAL[`border${what}`] = sides('border', [...ACROSS, ...UPRIGHT], what);

/** Numbers that are no lengths. */
const PLAIN = /^(flex|opacity|zIndex|fontWeight|aspectRatio|WebkitLineClamp|order)/;
/** Nothing moves yet. */
const UNUSED = /^(animation|transition|willChange|shadow|elevation|textAlignVertical|includeFontPadding)/;

const moved = (transform: Style[]) =>
  transform
    .flatMap((one) => Object.entries(one))
    .map(
      ([name, value]) =>
        `${name}(${name.startsWith('translate') && typeof value === 'number' ? `${value}px` : value})`,
    )
    .join(' ');

function value(name: string, given: any) {
  if (name === 'transform' && Array.isArray(given)) return moved(given);
  if (Array.isArray(given)) return given.join(' ');
  return typeof given === 'number' && !PLAIN.test(name) ? `${given}px` : given;
}

const hyphenated = (name: string) =>
  name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`).replace(/^webkit/, '-webkit');

/** Some colours come with events: one that would write more than itself is left out. */
const isOneValue = (text: string) => !/[;{}]|\/\*/.test(text);

/** A style of the app as a browser reads it. */
export function css(style: Styles): string {
  const given = { ...flatten(style) };
  // What moves for ever stands where it starts.
  if (given.animationIterationCount === 'infinite') {
    const [{ from, '0%': start = from }] = given.animationKeyframes;
    Object.assign(given, start);
  }
  const all: Style = {};
  const take = (name: string, one: unknown) => {
    // Texts let taps through to the control below them; other values exist only in the app.
    const isLeftOut = UNUSED.test(name) || (name === 'pointerEvents' && one !== 'none');
    if (one !== undefined && one !== null && !isLeftOut) all[name] = one;
  };
  for (const name in SEVERAL) for (const part of SEVERAL[name]) take(part, given[name]);
  for (const name in given) if (!SEVERAL[name]) take(name, given[name]);
  return Object.entries(all)
    .map(([name, one]) => [hyphenated(name), name === 'flex' ? `${one} 1 0%` : String(value(name, one))])
    .filter(([, text]) => isOneValue(text))
    .map((pair) => `${pair.join(':')};`)
    .join('');
}
