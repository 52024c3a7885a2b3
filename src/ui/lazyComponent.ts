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

/** The part, when its code is here already. */
export const getLoadedComponent = (load: LoadComponent): ComponentType<any> | null =>
  loadedComponents.get(load) ?? null;

/** Fetches the code of a part; unlike with `lazy`, a failed try may be repeated. */
export async function preloadComponent(load: LoadComponent): Promise<ComponentType<any>> {
  const { default: Part } = await load();
  loadedComponents.set(load, Part);
  return Part;
}

/** A part that comes with the app itself: the screen that everybody sees first. */
export function bundledComponent<P>(Part: ComponentType<P>): LoadComponent<P> {
  const load = async () => ({ default: Part });
  loadedComponents.set(load, Part);
  return load;
}

let isPromptOpen = false;

/** For what somebody asked to open and whose code did not come. Only they know whether anything typed may go. */
export async function showLoadError() {
  const isUpdateAvailable = await appUpdate.look();
  // The event of a link, as the page itself shows it, would cover the answer.
  replaceStaticShell();
  if (!isUpdateAvailable) {
    return showToast('This could not be opened. Check your connection and try again.', 'error');
  }
  // The question's own code may be gone too.
  if (isPromptOpen) return showToast('A new version is ready. Reload the app to open this.', 'info');
  isPromptOpen = true;
  const shouldReload = await confirmAction({
    title: 'A new version is ready',
    message: 'Reload the app to open this. Finish first what you are writing.',
    action: 'Reload',
  });
  isPromptOpen = false;
  if (shouldReload) appUpdate.take();
}

/** What did not come is asked for again, so long as somebody waits for it. */
const RETRY_DELAY_MS = 5000;

/** Null until the code is here. `isOld`: it can come no more, and trying again loads the app's new version. */
export function useLazyComponent<P = any>(load: LoadComponent<P>) {
  const [Part, setPart] = useState<ComponentType<P> | null>(() => getLoadedComponent(load));
  const [failed, setFailed] = useState(false);
  const [attempts, setAttempts] = useState(0);
  const isOld = useSyncExternalStore(appUpdate.watch, appUpdate.isOut, appUpdate.isOut);
  useEffect(() => {
    if (Part) return;
    let isUnmounted = false;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const loadOnce = () => {
      preloadComponent(load).then(
        (part) => isUnmounted || setPart(() => part),
        async () => {
          const isOutdated = await appUpdate.look();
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
    if (isOld) return appUpdate.take();
    setFailed(false);
    setAttempts((times) => times + 1);
  };
  return { Part, failed: failed && !Part, isOld, retry };
}

interface LazyProps<P> {
  load: LoadComponent<P>;
  props: P;
  /** What stands there until the code is here. */
  children?: ReactNode;
}

/** A part whose code comes when it is first drawn. */
export function Lazy<P extends object>({ load, props, children = null }: LazyProps<P>) {
  const { Part } = useLazyComponent(load);
  return Part ? createElement(Part, props) : children;
}
