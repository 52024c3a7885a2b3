import { type ComponentType, useEffect, useState } from 'react';
import type { SurfaceProps } from './surface';

type Surface = ComponentType<SurfaceProps>;

/** Null where none can run. */
let known: Surface | null | undefined;

/**
 * The map engine, fetched once somebody wants to see a map: undefined while it comes, null where there is none. In
 * phones whose app was built without its native half the import itself raises.
 */
export function useMapEngine(isWanted = true) {
  const [engine, setEngine] = useState<{ Surface: Surface | null | undefined }>({ Surface: known });
  useEffect(() => {
    if (!isWanted || known !== undefined) return;
    let open = true;
    import('./MapSurface').then(
      ({ default: Surface }) => {
        known = Surface;
        if (open) setEngine({ Surface });
      },
      // Perhaps only the line is bad: the next map tries again.
      () => open && setEngine({ Surface: null }),
    );
    return () => {
      open = false;
    };
  }, [isWanted]);
  return {
    Surface: engine.Surface,
    giveUp() {
      known = null;
      setEngine({ Surface: null });
    },
  };
}
