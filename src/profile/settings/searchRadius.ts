import { useEffect, useSyncExternalStore } from 'react';
import { createSignal } from '../../core/signal';
import { storage } from '../../core/store/storage';
import { withKmUnit } from '../../core/text/numbers';

export const RADIUS_CHOICES_KM = [5, 10, 25, 50];
export const RADIUS_OPTIONS = RADIUS_CHOICES_KM.map((km) => ({ key: String(km), label: withKmUnit(km) }));
const STORAGE_KEY = 'zuzez_radius';

let radius = 5;
let isLoaded = false;
const radiusSignal = createSignal();
const getRadius = () => radius;

function applyRadius(km: number) {
  isLoaded = true;
  if (!RADIUS_CHOICES_KM.includes(km)) return;
  radius = km;
  radiusSignal.emit();
}

/** Search radius for people in km, stored on this device. */
export function useSearchRadius() {
  useEffect(() => {
    if (!isLoaded) void storage.get(STORAGE_KEY).then((saved) => !isLoaded && applyRadius(Number(saved)));
  }, []);
  const change = (km: number) => {
    applyRadius(km);
    void storage.set(STORAGE_KEY, String(km));
  };
  return [useSyncExternalStore(radiusSignal.watch, getRadius, getRadius), change] as const;
}
