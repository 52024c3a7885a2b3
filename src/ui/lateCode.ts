import {
  type ComponentType,
  createElement,
  type ReactNode,
  useEffect,
  useState,
  useSyncExternalStore,
} from 'react';
import { askConfirm } from '../core/confirm';
import { takeOver } from '../core/takeOver';
import { tell } from '../core/tell';
import { newVersion } from '../device/newVersion';

export type LoadPart<P = any> = () => Promise<{ default: ComponentType<P> }>;

const arrived = new WeakMap<LoadPart, ComponentType<any>>();

/** The part, when its code is here already. */
export const partHere = (load: LoadPart): ComponentType<any> | null => arrived.get(load) ?? null;

/** Fetches the code of a part; unlike with `lazy`, a failed try may be repeated. */
export async function fetchPart(load: LoadPart): Promise<ComponentType<any>> {
  const { default: Part } = await load();
  arrived.set(load, Part);
  return Part;
}

/** A part that comes with the app itself: the screen that everybody sees first. */
export function atOnce<P>(Part: ComponentType<P>): LoadPart<P> {
  const load = async () => ({ default: Part });
  arrived.set(load, Part);
  return load;
}

let asking = false;

/** For what somebody asked to open and whose code did not come. Only they know whether anything typed may go. */
export async function couldNotOpen() {
  const isOut = await newVersion.look();
  // The event of a link, as the page itself shows it, would cover the answer.
  takeOver();
  if (!isOut) {
    return tell('This could not be opened. Check your connection and try again.', 'error');
  }
  // The question's own code may be gone too.
  if (asking) return tell('A new version is ready. Reload the app to open this.', 'info');
  asking = true;
  const now = await askConfirm({
    title: 'A new version is ready',
    message: 'Reload the app to open this. Finish first what you are writing.',
    action: 'Reload',
  });
  asking = false;
  if (now) newVersion.take();
}

/** What did not come is asked for again, so long as somebody waits for it. */
const AGAIN_MS = 5000;

/** Null until the code is here. `isOld`: it can come no more, and trying again loads the app's new version. */
export function useLateCode<P = any>(load: LoadPart<P>) {
  const [Part, setPart] = useState<ComponentType<P> | null>(() => partHere(load));
  const [failed, setFailed] = useState(false);
  const [asked, setAsked] = useState(0);
  const isOld = useSyncExternalStore(newVersion.watch, newVersion.isOut, newVersion.isOut);
  useEffect(() => {
    if (Part) return;
    let gone = false;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const ask = () => {
      fetchPart(load).then(
        (part) => gone || setPart(() => part),
        async () => {
          const isLost = await newVersion.look();
          if (gone) return;
          setFailed(true);
          if (!isLost) timer = setTimeout(ask, AGAIN_MS);
        },
      );
    };
    ask();
    return () => {
      gone = true;
      clearTimeout(timer);
    };
  }, [load, Part, asked]);
  const retry = () => {
    if (isOld) return newVersion.take();
    setFailed(false);
    setAsked((times) => times + 1);
  };
  return { Part, failed: failed && !Part, isOld, retry };
}

interface LateProps<P> {
  load: LoadPart<P>;
  given: P;
  /** What stands there until the code is here. */
  children?: ReactNode;
}

/** A part whose code comes when it is first drawn. */
export function Late<P extends object>({ load, given, children = null }: LateProps<P>) {
  const { Part } = useLateCode(load);
  return Part ? createElement(Part, given) : children;
}
