import { type ComponentType, createElement, type ReactNode, useEffect, useState } from 'react';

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

/** What did not come is asked for again, so long as somebody waits for it. */
const AGAIN_MS = 5000;

/** Null until the code is here. */
export function useLateCode<P = any>(load: LoadPart<P>) {
  const [Part, setPart] = useState<ComponentType<P> | null>(() => partHere(load));
  const [failed, setFailed] = useState(false);
  const [asked, setAsked] = useState(0);
  useEffect(() => {
    if (Part) return;
    let gone = false;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const ask = () => {
      fetchPart(load).then(
        (part) => gone || setPart(() => part),
        () => {
          if (gone) return;
          setFailed(true);
          timer = setTimeout(ask, AGAIN_MS);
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
    setFailed(false);
    setAsked((times) => times + 1);
  };
  return { Part, failed: failed && !Part, retry };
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
