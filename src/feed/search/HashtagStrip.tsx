import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { Pill } from '../../ui/Pill';
import { loadHashtags, type TagCount } from './hashtags';

export interface HashtagStripProps {
  /** The text in the search box: the tag that stands there is lit. */
  currentQuery: string;
  onTagSelect: (tag: string | null) => void;
}

/** Tags that people use these days; a tap searches for one, a second tap lets it go. */
export function HashtagStrip({ currentQuery, onTagSelect }: HashtagStripProps) {
  const [tags, setTags] = useState<TagCount[]>([]);
  useEffect(() => {
    let current = true;
    void loadHashtags().then((loaded) => {
      if (current) setTags(loaded);
    });
    return () => {
      current = false;
    };
  }, []);

  if (!tags.length) return null;
  return (
    <View role="group" aria-label="Popular hashtags" style={styles.row}>
      {tags.map(({ tag, count }) => {
        const isChosen = currentQuery.trim().toLowerCase() === `#${tag}`;
        return (
          <Pill
            key={tag}
            soft
            icon="hash"
            label={`${tag} ${count}`}
            selected={isChosen}
            onPress={() => onTagSelect(isChosen ? null : tag)}
          />
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', gap: SPACING.sm } });
