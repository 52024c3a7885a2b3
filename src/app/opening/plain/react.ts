/** A minimal React that renders components to HTML once. Effects and state changes never run. */
export type PlainElement = { type: any; props: Record<string, any> };
export type PlainNode = PlainElement | PlainNode[] | string | number | boolean | null | undefined;

const element = (type: any, props: Record<string, any> | null): PlainElement => ({
  type,
  props: props ?? {},
});

export const jsx = element;
export const jsxs = element;
export const createElement = (type: any, props: Record<string, any> | null, ...children: PlainNode[]) =>
  element(type, children.length ? { ...props, children } : props);

export const Fragment = ({ children }: { children?: PlainNode }) => children;
export const Suspense = Fragment;
export const StrictMode = Fragment;
/** Leaves out hidden trees. */
export const Activity = ({ mode, children }: { mode?: string; children?: PlainNode }) =>
  mode === 'hidden' ? null : children;

export function createContext<T>(value: T) {
  const context = { now: value, isContext: true } as any;
  context.Provider = context;
  return context;
}
export const useContext = (context: any) => context.now;
export const use = useContext;

const noop = () => {};
export const useEffect = noop;
export const useLayoutEffect = noop;
export const useInsertionEffect = noop;
export const useImperativeHandle = noop;
export const startTransition = noop;

const first = (value: any) => (typeof value === 'function' ? value() : value);
export const useState = (value?: unknown) => [first(value), noop];
export const useReducer = (_: unknown, value: unknown) => [value, noop];
export const useRef = (current?: unknown) => ({ current });
export const useMemo = (make: () => unknown) => make();
export const useCallback = (act: unknown) => act;
export const useEffectEvent = useCallback;
export const useDeferredValue = useCallback;
export const useSyncExternalStore = (_: unknown, read: () => unknown) => read();
export const useId = () => 'opening';
export const useTransition = () => [false, noop];

export const memo = (type: unknown) => type;
export const forwardRef = (draw: (props: any, ref: any) => PlainNode) => (props: any) =>
  draw(props, props.ref);
/** Lazy components never load in the static page. */
export const lazy = () => () => null;

export class Component {
  state = {};
  constructor(readonly props: any) {}
}

export const Children = {
  map: (children: PlainNode, draw: (child: PlainNode, at: number) => PlainNode) =>
    [children].flat(9).map(draw),
  toArray: (children: PlainNode) => [children].flat(9).filter((child) => child || child === 0),
};

const HTML_ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };
const escapeHtml = (text: unknown) =>
  String(text).replace(/[&<>"]/g, (character) => HTML_ENTITIES[character]);

const VOID_ELEMENTS = ['img', 'input'];

function attributes(props: Record<string, any>) {
  let text = '';
  for (const [name, value] of Object.entries(props)) {
    if (name === 'children' || name === 'key' || name === 'ref' || value === undefined || value === null)
      continue;
    if (typeof value === 'function' || (value === false && !name.startsWith('aria-'))) continue;
    text += ` ${name}="${escapeHtml(value)}"`;
  }
  return text;
}

export function renderToHtml(node: PlainNode): string {
  if (node === null || node === undefined || typeof node === 'boolean') return '';
  if (Array.isArray(node)) return node.map(renderToHtml).join('');
  if (typeof node !== 'object') return escapeHtml(node);
  const { type, props } = node;
  if (typeof type === 'string') {
    const start = `<${type}${attributes(props)}>`;
    return VOID_ELEMENTS.includes(type) ? start : `${start}${renderToHtml(props.children)}</${type}>`;
  }
  if (type.isContext) {
    const before = type.now;
    type.now = props.value;
    const text = renderToHtml(props.children);
    type.now = before;
    return text;
  }
  return renderToHtml(type.prototype?.render ? new type(props).render() : type(props));
}
