import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { storageThumb } from '../../core/text/thumb';
import { InlinePlayer } from '../media/InlinePlayer';
import { SmartImage } from '../media/SmartImage';

/**
 * Photos with a larger width-to-height ratio are shown completely, since cropping them to a phone's shape
 * would remove too much.
 */
const MIN_WIDE_RATIO = 0.8;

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
  onProgress: (progress: number) => void;
  onEnd: () => void;
  /** Called if the video can't be played. */
  onFail: () => void;
}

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
