import { alpha } from './colorMath';
import type { Colors } from './roles';
import { TRANSITION } from './tokens';

const CONTROLS = `:is(${['button', 'link', 'tab', 'menuitem', 'radio', 'checkbox', 'option', 'switch']
  .map((role) => `[role=${role}]`)
  .join(', ')})`;

const SELECTED = ':is([aria-pressed=true], [aria-selected=true], [aria-checked=true]:not([role=switch]))';

/** What is drawn of a switch stands at the end of its row. */
const SWITCH_TRACK = '[role=switch] > :last-child';

/**
 * Hover adds fill, keyboard focus a ring: for every control at once, without a render.
 * Under a finger every control reaches 44 in both directions, whatever its drawn size.
 * Safari on a phone zooms into a field whose text is smaller than 16.
 * High contrast draws no grounds: edges say what can be pressed, the system's own colour what is chosen.
 */
const STYLE_SHEET = `
:focus { outline: none }
:focus-visible { outline: 2px solid var(--focus-ring); outline-offset: 2px }
input:focus-visible, textarea:focus-visible, [tabindex="-1"]:focus-visible { outline: none }
@supports (-webkit-touch-callout: none) { input, textarea { font-size: 16px !important } }
@media (pointer: coarse) {
  ${CONTROLS}::after {
    content: ''; position: absolute; z-index: -1;
    inset: min(0px, calc((100% - 44px) / 2));
  }
}
@media (hover: hover) {
  ${CONTROLS}:not([aria-disabled=true]):hover {
    background-image: linear-gradient(var(--hover-fill), var(--hover-fill));
  }
  ${CONTROLS} { transition: background-color ${TRANSITION.fast} }
}
@media (forced-colors: active) {
  ${CONTROLS}, [role=progressbar], ${SWITCH_TRACK} { outline: 1px solid; outline-offset: -1px }
  :focus-visible { outline: 3px solid Highlight; outline-offset: 2px }
  ${SELECTED}, [role=radio]:not(:has([dir])), :is([role=img], [role=img] *):not([dir], :has([dir])) { forced-color-adjust: none }
  ${SELECTED}, [role=progressbar] > *, [aria-checked=true]${SWITCH_TRACK} { background: Highlight !important }
  ${SELECTED} * { color: HighlightText !important }
  ${SWITCH_TRACK} > * { background: CanvasText !important }
  [aria-checked=true]${SWITCH_TRACK} > * { background: HighlightText !important }
}
`;

/** The browser's own page around the app: ground, scroll bars, focus ring and hover in the theme's colours. */
export function paintDocument({ background, dark, primaryInk, text }: Colors) {
  const id = 'theme-rules';
  if (!document.getElementById(id)) {
    const sheet = document.createElement('style');
    sheet.id = id;
    sheet.textContent = STYLE_SHEET;
    document.head.append(sheet);
  }
  const root = document.documentElement.style;
  root.setProperty('--focus-ring', primaryInk);
  root.setProperty('--hover-fill', alpha(text, 0.07));
  root.colorScheme = dark ? 'dark' : 'light';
  document.body.style.backgroundColor = background;
  let bar = document.querySelector<HTMLMetaElement>('meta[name=theme-color]');
  if (!bar) {
    bar = document.createElement('meta');
    bar.name = 'theme-color';
    document.head.append(bar);
  }
  bar.content = background;
}
