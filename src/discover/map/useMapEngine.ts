import { type ComponentType, useEffect, useState } from 'react';
import type { SurfaceProps } from './surface';

interface Engine {
  Surface: ComponentType<SurfaceProps>;
  mapStyle: typeof import('./ground/mapStyle').mapStyle;
}

/** Null where none can run. */
let known: Engine | null | undefined;

/**
 * The map engine and what it draws of the world, fetched once somebody wants to see a map: undefined while it comes,
 * null where there is none. In phones whose app was built without its native half the import itself raises.
 */
export function useMapEngine(isWanted = true) {
  const [engine, setEngine] = useState(known);
  useEffect(() => {
    if (!isWanted || known !== undefined) return;
    let open = true;
    Promise.all([import('./MapSurface'), import('./ground/mapStyle')]).then(
      ([{ default: Surface }, { mapStyle }]) => {
        known = { Surface, mapStyle };
        if (open) setEngine(known);
      },
      // Perhaps only the line is bad: the next map tries again.
      () => open && setEngine(null),
    );
    return () => {
      open = false;
    };
  }, [isWanted]);
  return {
    engine,
    giveUp() {
      known = null;
      setEngine(null);
    },
  };
}
