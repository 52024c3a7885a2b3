import { storage } from '../../core/store/storage';
import { ReelsObservers } from '../kit/observers';
import type { VisualFilter } from './reelMetadata';

export const PLAYBACK_SPEEDS = [0.25, 0.5, 0.75, 1, 1.25, 1.5, 1.75, 2, 3];
export const ASPECT_RATIOS = ['cover', 'contain', 'stretch', 'zoom'] as const;

export interface ReelsPlayerState {
  speed: number;
  aspectRatio: (typeof ASPECT_RATIOS)[number];
  zoomLevel: number;
  visualFilter: VisualFilter;
  autoAdvance: boolean;
  captionScale: 'small' | 'medium' | 'large';
  cleanView: boolean;
  masterVolume: number;
  audioPreset: string;
  backgroundPlay: boolean;
}

const STORAGE_KEY = '@zuzez_reels_player_state';

let state: ReelsPlayerState = {
  speed: 1,
  aspectRatio: 'cover',
  zoomLevel: 1,
  visualFilter: 'none',
  autoAdvance: false,
  captionScale: 'medium',
  cleanView: false,
  masterVolume: 1,
  audioPreset: 'balanced',
  backgroundPlay: false,
};

/** Changes made before the stored preferences have loaded. They take priority over the stored ones. */
let unsavedChanges: Partial<ReelsPlayerState> = {};

const initialLoad = storage.getJson(STORAGE_KEY).then((savedState) => {
  if (!savedState || typeof savedState !== 'object') return;
  state = { ...state, ...savedState, ...unsavedChanges };
  unsavedChanges = {};
  ReelsObservers.notify('preferences_loaded', state);
});

/** Playback settings, stored on this device. */
export const ReelsPreferences = {
  getPreferences: (): ReelsPlayerState => ({ ...state }),

  async updatePreference<K extends keyof ReelsPlayerState>(
    key: K,
    value: ReelsPlayerState[K],
  ): Promise<void> {
    state = { ...state, [key]: value };
    unsavedChanges = { ...unsavedChanges, [key]: value };
    ReelsObservers.notify('preference_changed', { key, value, state });
    await initialLoad;
    await storage.setJson(STORAGE_KEY, state);
  },
};
