import { useState } from 'react';
import type { ReelsPlayerState } from '../../data/reels/reelsPreferences';
import { useColors } from '../../theme';
import { Text } from '../../ui/Text';

const TEXT_SIZES = {
  small: { fontSize: 13, lineHeight: 17 },
  medium: { fontSize: 15, lineHeight: 20 },
  large: { fontSize: 18, lineHeight: 24 },
} as const;

const MENTION_COLOR = '#60a5fa';
/** Excludes punctuation after the hashtag. */
const HASHTAG_PATTERN = /^#[\p{L}\p{M}\p{N}_]+/u;

interface ReelCaptionProps {
  text: string;
  scale: ReelsPlayerState['captionScale'];
  onHashtag: (tag: string) => void;
}

/** Caption, collapsed to two lines. Hashtags open their reels. */
export function ReelCaption({ text, scale, onHashtag }: ReelCaptionProps) {
  const colors = useColors();
  const [isOpen, setOpen] = useState(false);
  const tagColor = colors.scrimInk(colors.primary);
  return (
    <Text
      color="#ffffff"
      numberOfLines={isOpen ? undefined : 2}
      onPress={() => setOpen(!isOpen)}
      style={TEXT_SIZES[scale] ?? TEXT_SIZES.medium}
    >
      {text.split(/(\s+)/).map((part, index) => {
        const [tag] = HASHTAG_PATTERN.exec(part) ?? [];
        if (!tag && !/^@./.test(part)) return part;
        return (
          <Text
            key={index}
            accessibilityRole={tag ? 'link' : undefined}
            color={tag ? tagColor : MENTION_COLOR}
            onPress={tag ? () => onHashtag(tag) : undefined}
            style={[TEXT_SIZES[scale] ?? TEXT_SIZES.medium, { fontWeight: '700' }]}
          >
            {part}
          </Text>
        );
      })}
    </Text>
  );
}
