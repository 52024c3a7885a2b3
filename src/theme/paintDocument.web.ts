import { alpha } from './colorMath';
import type { Colors } from './roles';
import { TRANSITION } from './tokens';

const CONTROLS = `:is(${['button', 'link', 'tab', 'menuitem', 'radio', 'checkbox', 'option', 'switch']
  .map((role) => `[role=${role}]`)
  .join(', ')})`;

const SELECTED = ':is([aria-pressed=true], [aria-selected=true], [aria-checked=true]:not([role=switch]))';

/** The track of a switch is the last child of its row. */
const SWITCH_TRACK = '[role=switch] > :last-child';

/**
 * Rules for all controls, which need no React render:
 * - Hover adds a fill, keyboard focus a ring.
 * - On touch screens every control has a touch area of at least 44 px.
 * - iOS Safari zooms into fields whose text is smaller than 16 px.
 * - High-contrast mode removes backgrounds, so outlines mark controls and the system's highlight colour marks
 *   the selection.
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

/** Applies the theme to the browser's document: background, scroll bars, focus ring and hover. */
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
