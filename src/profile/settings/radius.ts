import { useEffect, useSyncExternalStore } from 'react';
import { createSignal } from '../../core/signal';
import { storage } from '../../core/store/storage';
import { inKm } from '../../core/text/grouped';

export const RADIUS_CHOICES_KM = [5, 10, 25, 50];
export const RADIUS_OPTIONS = RADIUS_CHOICES_KM.map((km) => ({ key: String(km), label: inKm(km) }));
const KEY = 'zuzez_radius';

let radius = 5;
let isRead = false;
const changes = createSignal();
const get = () => radius;

function put(km: number) {
  isRead = true;
  if (!RADIUS_CHOICES_KM.includes(km)) return;
  radius = km;
  changes.tell();
}

/** How far around this device people are looked for, in km. */
export function useRadius() {
  useEffect(() => {
    if (!isRead) void storage.get(KEY).then((kept) => !isRead && put(Number(kept)));
  }, []);
  const change = (km: number) => {
    put(km);
    void storage.set(KEY, String(km));
  };
  return [useSyncExternalStore(changes.watch, get, get), change] as const;
}
