import { type ComponentType, useEffect, useState } from 'react';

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

/** Null until the code is here. */
export function useLateCode(load: LoadPart) {
  const [Part, setPart] = useState(() => partHere(load));
  const [failed, setFailed] = useState(false);
  useEffect(() => {
    if (Part || failed) return;
    let gone = false;
    fetchPart(load).then(
      (part) => gone || setPart(() => part),
      () => gone || setFailed(true),
    );
    return () => {
      gone = true;
    };
  }, [load, Part, failed]);
  return { Part, failed, retry: () => setFailed(false) };
}
