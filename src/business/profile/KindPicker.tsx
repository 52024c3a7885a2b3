/*
 * Offers the business types as radio rows that narrow while the user types. Tapping a row hands
 * its text to the caller and then closes the sheet; closing the sheet itself reports no choice.
 * The chosen value is kept outside, so this component remembers only the search text.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { isNamed } from '../../core/text/isNamed';
import { ROW_GAP } from '../../theme';
import { Nothing } from '../../ui/form/Nothing';
import { ListRow } from '../../ui/ListRow';
import { Sheet } from '../../ui/overlay/Sheet';
import { SearchField } from '../../ui/SearchField';
import { BUSINESS_TYPES } from './businessTypes';

interface KindPickerProps {
  /**
   * Must equal an entry letter for letter to be shown as selected.
   */
  chosen: string;
  onChoose: (type: string) => void;
  onClose: () => void;
}

/** Finds what a business is among all kinds. */
export function KindPicker({ chosen, onChoose, onClose }: KindPickerProps) {
  const [typed, setTyped] = useState('');
  // Derived on render instead of stored, so the rows cannot lag behind the typed text.
  const found = BUSINESS_TYPES.filter((type) => isNamed([type], typed));
  return (
    <Sheet title="Business type" maxHeight={0.7} onClose={onClose}>
      <View style={styles.list}>
        <SearchField label="Search business types" value={typed} onChangeText={setTyped} />
        <View role="radiogroup" aria-label="Business type">
          {found.map((type, at) => (
            <ListRow
              key={type}
              role="radio"
              title={type}
              line={at > 0}
              chevron={false}
              selected={type === chosen}
              onPress={() => {
                // Runs first, while the picker is still open; the caller then hides it through
                // `onClose`.
                onChoose(type);
                onClose();
              }}
            />
          ))}
        </View>
        {!found.length && <Nothing sign="🔎" line={`Nothing is called “${typed.trim()}”. Take “Other”.`} />}
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({ list: { gap: ROW_GAP } });
