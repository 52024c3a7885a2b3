/*
 * Reads the trending hashtags once per mount and shows them as pills with their counts. The
 * selected tag is left out while rendering rather than on loading, so it comes back without
 * another read when the selection changes.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { Pill } from '../../ui/Pill';
import { rovingTabIndex } from '../../ui/rovingFocus';
import { readTrendingHashtags, type TagCount } from './hashtags';

interface HashtagStripProps {
  /** Selected hashtag, which is omitted here because it is shown elsewhere. */
  chosen: string | undefined;
  onChoose: (tag: string) => void;
}

/** Shows trending hashtags. A tap searches for one. */
export default function HashtagStrip({ chosen: selectedTag, onChoose }: HashtagStripProps) {
  const [tags, setTags] = useState<TagCount[]>([]);
  useEffect(() => {
    // Cleared on unmount, so an answer that arrives late sets no state.
    let current = true;
    void readTrendingHashtags().then((loaded) => {
      if (current) setTags(loaded);
    });
    return () => {
      current = false;
    };
  }, []);

  // Nothing is drawn until tags have arrived, nor when the answer is empty.
  if (!tags.length) return null;
  return (
    <View role="group" aria-label="Popular hashtags" style={styles.row}>
      {tags
        .filter(({ tag }) => tag !== selectedTag)
        .map(({ tag, count }) => (
          <Pill
            key={tag}
            soft
            icon="hash"
            label={`${tag} ${count}`}
            tabIndex={rovingTabIndex(false)}
            onPress={() => onChoose(tag)}
          />
        ))}
    </View>
  );
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', gap: SPACING.sm } });
