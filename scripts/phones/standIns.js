/* Runs before a phone's bundle and mocks its native environment, with the minimum that a start needs. Unknown methods return nothing or never resolve, like on a slow phone. */
{
  const { session, kept, ask, later, say } = globalThis.host;
  const never = new Promise(() => {});

  // Hermes supports only a part of Node's `Intl`.
  const KNOWN = ['Collator', 'DateTimeFormat', 'NumberFormat', 'getCanonicalLocales'];
  for (const name of Object.getOwnPropertyNames(Intl)) if (!KNOWN.includes(name)) delete Intl[name];
  for (const name of ['Atomics', 'Iterator', 'SharedArrayBuffer', 'WebAssembly', 'console'])
    delete globalThis[name];
  for (const [owner, name] of [
    [Promise, 'withResolvers'],
    [Object, 'groupBy'],
    [Map, 'groupBy'],
    [Array, 'fromAsync'],
  ])
    delete owner[name];

  // Without a UI thread, worklets are neither copied nor run.
  Function.prototype.__remoteFunction = true;

  /** Returns a proxy for a native module: methods that aren't mocked do nothing. */
  const answering = (own) =>
    new Proxy(own, {
      get(_, name) {
        if (name in own || typeof name === 'symbol' || ['then', 'toJSON', 'prototype'].includes(name))
          return own[name];
        if (/^[A-Z][a-z]/.test(name)) {
          own[name] = class extends SharedObject {};
          return own[name];
        }
        return () => (/Async$|^(get|is|request)[A-Z]/.test(name) ? never : undefined);
      },
    });
  /** Returns a proxy that creates each module once, on first access. */
  const byName = (find) => {
    const found = {};
    return new Proxy(found, {
      get(_, name) {
        if (typeof name === 'string' && !(name in found)) found[name] = find(name);
        return found[name];
      },
    });
  };

  const frame = { x: 0, y: 0, width: 390, height: 844 };
  const size = { width: 390, height: 844, scale: 3, fontScale: 1 };
  const measured = (_, tell) => tell(0, 0, 390, 200, 0, 0);
  const CONSTANTS = {
    AppState: { initialAppState: 'active' },
    DeviceInfo: { Dimensions: { window: size, screen: size } },
    PlatformConstants: { interfaceIdiom: 'phone', osVersion: '18.0', Version: 34, reactNativeVersion: {} },
    RNCSafeAreaContext: {
      initialWindowMetrics: { frame, insets: { top: 47, left: 0, right: 0, bottom: 34 } },
    },
  };
  const PARTS = {
    RNCAsyncStorage: {
      multiGet: (names, tell) =>
        tell(
          null,
          names.map((name) => [name, kept[name] ?? null]),
        ),
      multiSet(pairs, tell) {
        Object.assign(kept, Object.fromEntries(pairs));
        tell(null);
      },
      multiRemove(names, tell) {
        for (const name of names) delete kept[name];
        tell(null);
      },
      getAllKeys: (tell) => tell(null, Object.keys(kept)),
    },
    NativeDOMCxx: {
      ...{ linkRootNode: () => ({}), getBoundingClientRect: () => [0, 0, 390, 200], measure: measured },
      ...{ measureInWindow: measured, measureLayout: (node, _, __, tell) => measured(node, tell) },
    },
    NativePerformanceCxx: { now: () => Date.now(), timeOrigin: () => 0 },
    NativeMicrotasksCxx: { queueMicrotask: (run) => void Promise.resolve().then(run) },
  };
  const ABSENT =
    /^(NativeIntersection|NativeMutation|NativeViewTransition|NativeUnimodule|Platform.*Storage|RNC_|Expo|EX|React.*Settings|Fusebox|RNEdge)/;
  const parts = byName((name) => {
    if (ABSENT.test(name)) return undefined;
    if (/FeatureFlags/.test(name)) return byName(() => () => false);
    const getConstants = () => CONSTANTS[name] ?? {};
    return answering({ getConstants, installTurboModule: () => true, ...PARTS[name] });
  });

  class EventEmitter {
    addListener = () => ({ remove() {} });
  }
  class SharedObject extends EventEmitter {
    release() {}
  }
  class NativeResponse extends SharedObject {
    arrayBuffer = async () => this.bytes.buffer;
    text = async () => this.said;
  }
  class NativeRequest extends SharedObject {
    constructor(response) {
      super();
      this.start = async (url, { method, headers }, body) => {
        const answer = await ask(url, { method, headers, body });
        for (const [name, value] of Object.entries(answer))
          Object.defineProperty(response, name, { value: name === 'bytes' ? Uint8Array.from(value) : value });
      };
    }
    cancel() {}
  }
  const EXPO = {
    ExpoCrypto: {
      getRandomValues: (bytes) => bytes.map((_, at) => (bytes[at] = Math.random() * 256)),
    },
    ExpoFetchModule: { NativeRequest, NativeResponse },
    ExpoFontLoader: { getLoadedFonts: () => [], loadAsync: async () => {} },
    ExpoSecureStore: {
      getValueWithKeyAsync: async (name) => kept[name] ?? (name.endsWith('-auth-token') ? session : null),
      async setValueWithKeyAsync(value, name) {
        kept[name] = value;
      },
      async deleteValueWithKeyAsync(name) {
        delete kept[name];
      },
    },
  };
  const modules = byName((name) => {
    const isAbsent = /^Expo(Go|Updates|Observe|AppMetrics)$|^EXDev/.test(name);
    return isAbsent ? undefined : answering(Object.assign(new SharedObject(), EXPO[name]));
  });

  let drawn = [];
  const all = (nodes = drawn) => nodes.flatMap((node) => [node, ...all(node.inner)]);
  const changed = (node, props = {}, inner = node.inner) => ({
    ...node,
    inner,
    props: { ...node.props, ...props },
  });
  const nativeFabricUIManager = answering({
    createNode: (_tag, view, _root, props, owner) => ({ view, props, owner, inner: [] }),
    cloneNode: (node) => changed(node),
    cloneNodeWithNewChildren: (node) => changed(node, {}, []),
    cloneNodeWithNewProps: (node, props) => changed(node, props),
    cloneNodeWithNewChildrenAndProps: (node, props) => changed(node, props, []),
    createChildSet: () => [],
    appendChild(node, child) {
      node.inner.push(child);
      return node;
    },
    appendChildToSet: (set, child) => void set.push(child),
    completeRoot(_, set) {
      drawn = set;
    },
  });

  /** Runs a task, and then the follow-up tasks that React returns. */
  const work = (run) => {
    for (let next = run; typeof next === 'function'; ) next = next(false);
  };
  const worklets = byName((name) => () => /^create/.test(name) && {});
  const callable = {};
  Object.assign(globalThis, {
    ...{ RN$Bridgeless: true, __fbBatchedBridgeConfig: { remoteModuleConfig: [] } },
    // Skip the welcome tutorial.
    ...{ __E2E__: true },
    HermesInternal: { hasPromise: () => true, enablePromiseRejectionTracker() {} },
    __turboModuleProxy: (name) => parts[name],
    nativeModuleProxy: parts,
    nativeFabricUIManager,
    nativeRuntimeScheduler: {
      unstable_scheduleCallback: (_, run) => ({ id: later(() => work(run), 0) }),
      unstable_cancelCallback() {},
      unstable_requestPaint() {},
      unstable_shouldYield: () => false,
      unstable_now: () => Date.now(),
      unstable_getCurrentPriorityLevel: () => 3,
    },
    __workletsModuleProxy: worklets,
    __reanimatedModuleProxy: worklets,
    _getAnimationTimestamp: () => Date.now(),
    nativePerformanceNow: () => Date.now(),
    requestAnimationFrame: (run) => later(() => run(Date.now()), 16),
    RN$registerCallableModule(name, load) {
      callable[name] = load;
    },
    RN$handleException: (fault, isFatal) => isFatal && say(fault),
    expo: {
      ...{ EventEmitter, NativeModule: SharedObject, SharedObject, SharedRef: SharedObject, modules },
      getViewConfig: () => ({ validAttributes: {}, directEventTypes: {} }),
    },
  });

  const nameOf = ({ props }) => props?.accessibilityLabel ?? props?.text;
  Object.assign(globalThis.host, {
    start: () =>
      callable.AppRegistry().runApplication('main', { rootTag: 1, initialProps: {}, fabric: true }),
    texts: () => all().flatMap(nameOf).filter(Boolean),
    press(name) {
      const node = all().find((one) => nameOf(one) === name && pressOf(one));
      if (node) pressOf(node)({});
      return !!node;
    },
  });
  const pressOf = ({ owner }) => owner?.stateNode?.canonical?.currentProps?.onClick;
}
