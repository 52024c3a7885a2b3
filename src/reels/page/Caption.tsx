import { useState } from 'react';
import type { ReelsPlayerState } from '../../data/reels/reelsPreferences';
import { useRoles } from '../../theme';
import { Text } from '../../ui/Text';

const SIZES = {
  small: { fontSize: 13, lineHeight: 17 },
  medium: { fontSize: 15, lineHeight: 20 },
  large: { fontSize: 18, lineHeight: 24 },
} as const;

const MENTION = '#60a5fa';
/** Without the full stop behind it. */
const TAG = /^#[\p{L}\p{M}\p{N}_]+/u;

interface CaptionProps {
  text: string;
  scale: ReelsPlayerState['captionScale'];
  onHashtag: (tag: string) => void;
}

/** Two lines until it is tapped. Its hashtags lead to more of the same. */
export function Caption({ text, scale, onHashtag }: CaptionProps) {
  const roles = useRoles();
  const [isOpen, setOpen] = useState(false);
  const tagColor = roles.scrimInk(roles.primary);
  return (
    <Text
      color="#ffffff"
      numberOfLines={isOpen ? undefined : 2}
      onPress={() => setOpen(!isOpen)}
      style={SIZES[scale] ?? SIZES.medium}
    >
      {text.split(/(\s+)/).map((word, at) => {
        const [tag] = TAG.exec(word) ?? [];
        if (!tag && !/^@./.test(word)) return word;
        return (
          <Text
            key={at}
            accessibilityRole={tag ? 'link' : undefined}
            color={tag ? tagColor : MENTION}
            onPress={tag ? () => onHashtag(tag) : undefined}
            style={[SIZES[scale] ?? SIZES.medium, { fontWeight: '700' }]}
          >
            {word}
          </Text>
        );
      })}
    </Text>
  );
}
