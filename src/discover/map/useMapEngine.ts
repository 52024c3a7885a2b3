import { type ComponentType, useEffect, useState } from 'react';
import type { MapSurfaceProps } from './mapSurfaceTypes';

interface MapEngine {
  Surface: ComponentType<MapSurfaceProps>;
  mapStyle: typeof import('./ground/mapStyle').mapStyle;
}

/** Null where none can run. */
let loadedEngine: MapEngine | null | undefined;

/**
 * The map engine and what it draws of the world, fetched once somebody wants to see a map: undefined while it comes,
 * null where there is none. In phones whose app was built without its native half the import itself raises.
 */
export function useMapEngine(isWanted = true) {
  const [engine, setEngine] = useState(loadedEngine);
  useEffect(() => {
    if (!isWanted || loadedEngine !== undefined) return;
    let open = true;
    Promise.all([import('./MapSurface'), import('./ground/mapStyle')]).then(
      ([{ default: Surface }, { mapStyle }]) => {
        loadedEngine = { Surface, mapStyle };
        if (open) setEngine(loadedEngine);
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
      loadedEngine = null;
      setEngine(null);
    },
  };
}
