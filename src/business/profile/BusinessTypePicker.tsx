/*
 * Lets the user choose one business type from a searchable radio list in a sheet. The search text
 * is the only state; the rows are filtered from it on each render. The caller owns the chosen
 * value and receives a new one through `onChoose`.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { matchesName } from '../../core/text/matchesName';
import { ROW_GAP } from '../../theme';
import { EmptyListMessage } from '../../ui/form/EmptyListMessage';
import { ListRow } from '../../ui/ListRow';
import { Sheet } from '../../ui/overlay/Sheet';
import { SearchField } from '../../ui/SearchField';
import { BUSINESS_TYPES } from './businessTypes';

interface BusinessTypePickerProps {
  /**
   * Compared exactly with the list entries, so a text that is not among them leaves no row
   * selected.
   */
  value: string;
  onChoose: (type: string) => void;
  onClose: () => void;
}

export function BusinessTypePicker({ value, onChoose, onClose }: BusinessTypePickerProps) {
  const [searchText, setSearchText] = useState('');
  // `matchesName` takes a list of names, hence the one-element array. When nothing matches, the
  // message quotes the trimmed search text.
  const matches = BUSINESS_TYPES.filter((type) => matchesName([type], searchText));
  return (
    <Sheet title="Business type" maxHeight={0.7} onClose={onClose}>
      <View style={styles.list}>
        <SearchField label="Search business types" value={searchText} onChangeText={setSearchText} />
        <View role="radiogroup" aria-label="Business type">
          {matches.map((type, index) => (
            <ListRow
              key={type}
              role="radio"
              title={type}
              hasDivider={index > 0}
              chevron={false}
              selected={type === value}
              onPress={() => {
                // The choice is reported before closing, since the caller may remove this picker
                // in `onClose`.
                onChoose(type);
                onClose();
              }}
            />
          ))}
        </View>
        {!matches.length && (
          <EmptyListMessage emoji="🔎" message={`Nothing is called “${searchText.trim()}”. Take “Other”.`} />
        )}
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({ list: { gap: ROW_GAP } });
