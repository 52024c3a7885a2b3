import {
  type ComponentType,
  createElement,
  type ReactNode,
  useEffect,
  useState,
  useSyncExternalStore,
} from 'react';
import { confirmAction } from '../core/confirm';
import { replaceStaticShell } from '../core/staticShell';
import { showToast } from '../core/toast';
import { appUpdate } from '../device/appUpdate';

export type LoadComponent<P = any> = () => Promise<{ default: ComponentType<P> }>;

const loadedComponents = new WeakMap<LoadComponent, ComponentType<any>>();

/** Returns the component if its code has already been loaded. */
export const getLoadedComponent = (load: LoadComponent): ComponentType<any> | null =>
  loadedComponents.get(load) ?? null;

/** Loads a component's code. Unlike `React.lazy`, a failed attempt can be repeated. */
export async function preloadComponent(load: LoadComponent): Promise<ComponentType<any>> {
  const { default: Part } = await load();
  loadedComponents.set(load, Part);
  return Part;
}

/** Wraps a component of the initial bundle as one that is already loaded, for screens that open first. */
export function bundledComponent<P>(Part: ComponentType<P>): LoadComponent<P> {
  const load = async () => ({ default: Part });
  loadedComponents.set(load, Part);
  return load;
}

let isPromptOpen = false;

/**
 * Shows an error after a lazy screen failed to load. If a new release has replaced the chunk, asks before
 * reloading, since unsaved input would be lost.
 */
export async function showLoadError() {
  const isUpdateAvailable = await appUpdate.check();
  // The static event page would cover the message, so replace it first.
  replaceStaticShell();
  if (!isUpdateAvailable) {
    return showToast('This could not be opened. Check your connection and try again.', 'error');
  }
  // If the prompt's own code fails to load, this function is called again. Show a toast then.
  if (isPromptOpen) return showToast('A new version is ready. Reload the app to open this.', 'info');
  isPromptOpen = true;
  const shouldReload = await confirmAction({
    title: 'A new version is ready',
    message: 'Reload the app to open this. Finish first what you are writing.',
    action: 'Reload',
  });
  isPromptOpen = false;
  if (shouldReload) appUpdate.install();
}

/** Delay before loading again after a failure, while the component is mounted. */
const RETRY_DELAY_MS = 5000;

/**
 * Loads a component and returns it as `Part`, which is null until then. `isOld` means that a new release has
 * replaced the file, so `retry` reloads the app.
 */
export function useLazyComponent<P = any>(load: LoadComponent<P>) {
  const [Part, setPart] = useState<ComponentType<P> | null>(() => getLoadedComponent(load));
  const [failed, setFailed] = useState(false);
  const [attempts, setAttempts] = useState(0);
  const isOld = useSyncExternalStore(appUpdate.watch, appUpdate.isAvailable, appUpdate.isAvailable);
  useEffect(() => {
    if (Part) return;
    let isUnmounted = false;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const loadOnce = () => {
      preloadComponent(load).then(
        (part) => isUnmounted || setPart(() => part),
        async () => {
          const isOutdated = await appUpdate.check();
          if (isUnmounted) return;
          setFailed(true);
          if (!isOutdated) timer = setTimeout(loadOnce, RETRY_DELAY_MS);
        },
      );
    };
    loadOnce();
    return () => {
      isUnmounted = true;
      clearTimeout(timer);
    };
  }, [load, Part, attempts]);
  const retry = () => {
    if (isOld) return appUpdate.install();
    setFailed(false);
    setAttempts((times) => times + 1);
  };
  return { Part, failed: failed && !Part, isOld, retry };
}

interface LazyProps<P> {
  load: LoadComponent<P>;
  props: P;
  /** Placeholder while loading. */
  children?: ReactNode;
}

/** Renders a component whose code is loaded on first render. Unlike `React.lazy`, it retries after errors. */
export function Lazy<P extends object>({ load, props, children = null }: LazyProps<P>) {
  const { Part } = useLazyComponent(load);
  return Part ? createElement(Part, props) : children;
}
