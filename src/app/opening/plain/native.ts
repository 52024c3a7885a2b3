/*
 * Turns React Native components into `div`, `span` and `input` nodes for a page that is rendered
 * to HTML once. Styles pass through `css` into inline declarations, while short class names pick
 * the defaults from `BASE_CSS`. `View` passes on only the id, style, accessibility attributes and
 * children, so press handlers never reach the HTML. The hooks and platform objects at the end give
 * fixed or momentary answers, enough for components to render without a running app.
 */
import { css, flatten } from './css';
import { createContext, jsx, type PlainNode } from './react';

/** A minimal React Native that renders plain HTML elements. `BASE_CSS` contains their default styles. */
type Props = Record<string, any>;

/**
 * The element rules are limited to `#opening`, so they leave the app's own elements below alone.
 * Inline styles override them. The `.busy` bar shows that a tap is waiting for the app.
 */
export const BASE_CSS = `
#opening > .cover { position: fixed; inset: 0; display: flex }
#opening > .busy::after { content: ''; position: absolute; top: 0; left: 0; width: 33%; height: 3px; background: var(--light, #00f2ff); animation: wait 1s ease-in-out infinite alternate }
@keyframes wait { to { left: 67% } }
#opening div, #opening span { box-sizing: border-box; border: 0 solid black; margin: 0; padding: 0; position: relative }
#opening .v { display: flex; flex-direction: column; align-items: stretch; align-content: flex-start; flex-shrink: 0; min-height: 0; min-width: 0; z-index: 0 }
#opening .t { display: inline; font: 14px system-ui; color: black; text-align: start; white-space: pre-wrap; word-wrap: break-word }
#opening .t .t { color: inherit; font: inherit; text-align: inherit; white-space: inherit }
#opening .t1 { max-width: 100%; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; word-wrap: normal }
#opening .tn { display: -webkit-box; max-width: 100%; overflow: clip; text-overflow: ellipsis; -webkit-box-orient: vertical }
#opening .s { flex: 1 1 auto; overflow: auto hidden; flex-direction: row; scrollbar-width: none }
#opening-list { scrollbar-width: none }
#opening input { appearance: none; background: transparent; border: 0; box-sizing: border-box; margin: 0; padding: 0; font: 14px -apple-system, BlinkMacSystemFont, "Segoe UI", Roboto, Helvetica, Arial, sans-serif }
#opening input::placeholder { color: var(--placeholder); opacity: 1 }
`;

const ARIA_ROLES: Record<string, string> = { header: 'heading', image: 'img', none: 'presentation' };

/**
 * The label has to match the app's: `cover` repeats a tap only if the element now at that point
 * has the same `aria-label`.
 */
function accessibilityAttributes({ role, accessibilityRole, accessibilityLabel, ...props }: Props) {
  const roleName = role ?? accessibilityRole;
  return {
    role: ARIA_ROLES[roleName] ?? roleName,
    'aria-label': props['aria-label'] ?? accessibilityLabel,
    'aria-hidden': props['aria-hidden'],
    'aria-level': props['aria-level'],
  };
}

export const View = ({ style, children, ...props }: Props) =>
  jsx('div', { id: props.id, class: 'v', style: css(style), ...accessibilityAttributes(props), children });

const InsideTextContext = createContext(false);

export function Text({ style, children, numberOfLines, ...props }: Props) {
  // For example, 1 gives ` t1`, which cuts a single line with an ellipsis, and 3 gives ` tn` with
  // `-webkit-line-clamp:3`. Without a number the text wraps freely.
  const lineClass = !numberOfLines ? '' : numberOfLines === 1 ? ' t1' : ' tn';
  const all = [numberOfLines > 1 && { WebkitLineClamp: numberOfLines }, style];
  // Read this before the context is set to true for the children. A text within a text thus
  // becomes an inline `span` that inherits its font and color, and only the outermost one sets
  // `dir`.
  const isInside = InsideTextContext.now;
  return jsx(InsideTextContext, {
    value: true,
    children: jsx(isInside ? 'span' : 'div', {
      class: `t${lineClass}`,
      dir: isInside ? undefined : 'auto',
      style: css(all),
      ...accessibilityAttributes(props),
      children,
    }),
  });
}

/**
 * The HTML is written once, so style and children functions are called a single time, with nothing
 * pressed, hovered or focused.
 */
const IDLE_STATE = { pressed: false, hovered: false, focused: false };
const resolveIdle = (valueOrFunction: any) =>
  typeof valueOrFunction === 'function' ? valueOrFunction(IDLE_STATE) : valueOrFunction;

export const Pressable = ({ style, children, ...props }: Props) =>
  jsx(View, {
    ...props,
    style: [{ cursor: 'pointer' }, resolveIdle(style)],
    children: resolveIdle(children),
  });

/** Only horizontal lists scroll. Vertically, the whole page does. */
export const ScrollView = ({ horizontal, style, contentContainerStyle, children }: Props) =>
  jsx('div', {
    class: horizontal ? 'v s' : 'v',
    style: css(style),
    children: jsx(View, { style: [horizontal && { flexDirection: 'row' }, contentContainerStyle], children }),
  });

/**
 * Inline styles can't address `::placeholder`, so its color travels in a custom property that
 * `BASE_CSS` reads. It can be appended directly because `css` ends each declaration with a
 * semicolon.
 */
export const TextInput = ({ style, placeholder, placeholderTextColor, accessibilityLabel }: Props) =>
  jsx('input', {
    placeholder,
    readonly: 'readonly',
    'aria-label': accessibilityLabel,
    style: `${css(style)}--placeholder:${placeholderTextColor}`,
  });

const EmptyComponent = (): PlainNode => null;
export const ActivityIndicator = EmptyComponent;
export const RefreshControl = EmptyComponent;
export const StatusBar = EmptyComponent;
export const Modal = EmptyComponent;

/**
 * Hides the global `window` within this module, so read browser values by their bare names here,
 * such as `innerWidth`.
 */
const window = () => ({ width: innerWidth, height: innerHeight, scale: devicePixelRatio, fontScale: 1 });
export const useWindowDimensions = window;
export const Dimensions = { get: window };
export const PixelRatio = { getFontScale: () => 1, get: () => devicePixelRatio };
export const Platform = { OS: 'web', select: (of: Props) => of.web ?? of.default };
/**
 * These stubs keep the shape that callers expect: handlers to spread and a subscription to remove.
 */
export const PanResponder = { create: () => ({ panHandlers: {} }) };
export const AppState = { currentState: 'active', addEventListener: () => ({ remove() {} }) };

const absoluteFill = { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0 };
export const StyleSheet = {
  // Styles stay plain objects. `css` copies them before it changes anything, so components can
  // share them.
  create: <T>(styles: T) => styles,
  flatten,
  absoluteFill,
  absoluteFillObject: absoluteFill,
  hairlineWidth: 1,
};
