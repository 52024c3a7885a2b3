interface StoryKeys {
  next: () => void;
  previous: () => void;
  pause: () => void;
}

/** Phones have no arrow keys. */
export function useStoryKeys(_on: boolean, _keys: StoryKeys) {}
