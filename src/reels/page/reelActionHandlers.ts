import type { Reel } from '../../data/reels/reelsRepository';

export interface ReelActionHandlers {
  like: (reel: Reel) => void;
  save: (reel: Reel) => void;
  follow: (reel: Reel) => void;
  share: (reel: Reel) => void;
  openComments: (reel: Reel) => void;
  openProfile: (reel: Reel) => void;
  openEvent: (reel: Reel) => void;
  openMenu: (reel: Reel) => void;
  openSettings: () => void;
  showHashtag: (tag: string) => void;
}
