import { type ComponentType, useEffect, useState } from 'react';
import type { MapSurfaceProps } from './mapSurfaceTypes';

interface MapEngine {
  Surface: ComponentType<MapSurfaceProps>;
  mapStyle: typeof import('./ground/mapStyle').mapStyle;
}

/** Null if the device has no map engine. */
let loadedEngine: MapEngine | null | undefined;

/**
 * Loads the map engine and style when a map is first needed. Returns undefined while loading, null if
 * unavailable. The import throws in app builds without the native module.
 */
export function useMapEngine(isEnabled = true) {
  const [engine, setEngine] = useState(loadedEngine);
  useEffect(() => {
    if (!isEnabled || loadedEngine !== undefined) return;
    let open = true;
    Promise.all([import('./MapSurface'), import('./ground/mapStyle')]).then(
      ([{ default: Surface }, { mapStyle }]) => {
        loadedEngine = { Surface, mapStyle };
        if (open) setEngine(loadedEngine);
      },
      // The connection may have failed, so the next map tries again.
      () => open && setEngine(null),
    );
    return () => {
      open = false;
    };
  }, [isEnabled]);
  return {
    engine,
    giveUp() {
      loadedEngine = null;
      setEngine(null);
    },
  };
}
