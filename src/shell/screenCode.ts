import type { ComponentType } from 'react';

export type LoadScreen<P = any> = () => Promise<{ default: ComponentType<P> }>;

const arrived = new WeakMap<LoadScreen, ComponentType<any>>();

/** The screen, when its code is here already. */
export const screenHere = (load: LoadScreen): ComponentType<any> | null => arrived.get(load) ?? null;

/** Fetches the code of a screen; a failed try may be repeated. */
export async function fetchScreen(load: LoadScreen): Promise<ComponentType<any>> {
  const { default: Screen } = await load();
  arrived.set(load, Screen);
  return Screen;
}

/** A screen that comes with the app itself: the one that everybody sees first. */
export function atOnce<P>(Screen: ComponentType<P>): LoadScreen<P> {
  const load = async () => ({ default: Screen });
  arrived.set(load, Screen);
  return load;
}
