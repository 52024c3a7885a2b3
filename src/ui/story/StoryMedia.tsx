import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { storageThumb } from '../../core/text/thumb';
import { InlinePlayer } from '../media/InlinePlayer';
import { SmartImage } from '../media/SmartImage';

/** Width over height from which a photo is shown whole: cut to a phone's shape, too little of it would be left. */
const MIN_WIDE_RATIO = 0.8;

/** A photo or video that is shown for a moment. */
export interface StoryItem {
  id: string;
  media_url: string;
  media_type: string;
  caption: string | null;
}

interface StoryMediaProps {
  story: StoryItem;
  plays: boolean;
  onLoading: (loading: boolean) => void;
  onProgress: (part: number) => void;
  onEnd: () => void;
  /** A video that can't be played. */
  onFail: () => void;
}

/** The photo or video of one story, over the whole stage. */
export function StoryMedia({ story, plays, onLoading, onProgress, onEnd, onFail }: StoryMediaProps) {
  const [isWide, setWide] = useState(false);
  if (story.media_type === 'video') {
    return (
      <InlinePlayer
        source={story.media_url}
        playing={plays}
        loop={false}
        fit="contain"
        onLoading={onLoading}
        onPosition={(position, duration) => onProgress(position / duration)}
        onEnd={onEnd}
        onError={onFail}
      />
    );
  }
  return (
    <SmartImage
      source={storageThumb(story.media_url, 900, undefined, 68)}
      resizeMode={isWide ? 'contain' : 'cover'}
      fallbackColor="#000000"
      accessibilityLabel={story.caption || 'Photo'}
      onLoad={({ source: { width, height } }) => {
        setWide(width > MIN_WIDE_RATIO * height);
        onLoading(false);
      }}
      onError={() => onLoading(false)}
      style={StyleSheet.absoluteFill}
    />
  );
}
