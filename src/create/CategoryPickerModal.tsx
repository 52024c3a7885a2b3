import { FlashList } from '@shopify/flash-list';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { excessLengthText } from '../core/text/limits';
import { ALL_CATEGORIES, CATEGORY_GROUPS } from '../data/events/feeds/categoryVocabulary';
import { ROW_GAP, SPACING } from '../theme';
import { Button } from '../ui/Button';
import { ChipRow } from '../ui/ChipRow';
import { EmptyState } from '../ui/EmptyState';
import { IconButton } from '../ui/IconButton';
import { Sheet } from '../ui/overlay/Sheet';
import { SearchField } from '../ui/SearchField';
import { TextField } from '../ui/TextField';
import { CategoryCell } from './CategoryCell';
import {
  ALL_GROUPS,
  addCategoryKey,
  categoryKeyOf,
  filterCategories,
  toggleCategoryKey,
} from './categoryChoice';

const MAX_CATEGORY_LENGTH = 40;
const GROUP_OPTIONS = [ALL_GROUPS, ...CATEGORY_GROUPS].map((group) => ({ key: group, label: group }));

interface CategoryPickerModalProps {
  visible: boolean;
  onClose: () => void;
  selected?: string[];
  onConfirm?: (keys: string[]) => void;
  /** Unlimited if omitted. */
  maxSelect?: number;
  title?: string;
}

/** Lets the user search, filter and add categories. Keeps the search text while closed. */
export function CategoryPickerModal({
  visible,
  onClose,
  selected = [],
  onConfirm,
  maxSelect,
  title = 'Pick Categories',
}: CategoryPickerModalProps) {
  const [search, setSearch] = useState('');
  const [group, setGroup] = useState(ALL_GROUPS);
  const [custom, setCustom] = useState('');
  const [keys, setKeys] = useState<string[]>([]);
  const [wasVisible, setWasVisible] = useState(false);
  if (visible !== wasVisible) {
    setWasVisible(visible);
    if (visible) setKeys([...new Set(selected)]);
  }

  const matches = filterCategories(search, group);
  const toggle = (key: string) => setKeys((now) => toggleCategoryKey(now, key, maxSelect));
  const isTooLong = !!excessLengthText(custom, MAX_CATEGORY_LENGTH);
  /** Includes a typed category even if the user didn't press its "Add" button. */
  const selectedKeys =
    custom.trim() && !isTooLong ? addCategoryKey(keys, categoryKeyOf(custom), maxSelect) : keys;
  const count = selectedKeys.length;
  const addCustom = () => {
    if (isTooLong) return;
    setKeys(selectedKeys);
    setCustom('');
  };
  const clear = () => {
    setKeys([]);
    setCustom('');
  };
  const confirm = () => {
    if (isTooLong) return;
    setCustom('');
    onConfirm?.(selectedKeys);
    onClose();
  };

  return (
    <Sheet
      visible={visible}
      onClose={onClose}
      title={title}
      caption={`${count} selected${maxSelect ? ` / ${maxSelect} max` : ''} · ${ALL_CATEGORIES.length}+ types`}
      maxHeight={0.92}
      scroll={false}
      padded={false}
      footer={
        <>
          <View style={styles.row}>
            <TextField
              hideLabel
              label="Your own category"
              placeholder="Add your own category..."
              characterLimit={MAX_CATEGORY_LENGTH}
              value={custom}
              onChangeText={setCustom}
              returnKeyType="done"
              submitBehavior="submit"
              onSubmitEditing={addCustom}
              style={styles.fill}
            />
            <IconButton
              icon="plus"
              label="Add your own category"
              kind={custom.trim() ? 'solid' : 'fill'}
              onPress={addCustom}
            />
          </View>
          <View style={styles.row}>
            <Button kind="secondary" label="Clear all" onPress={clear} />
            <Button
              kind={count ? 'primary' : 'secondary'}
              icon="check"
              label={count ? `Confirm (${count})` : 'Confirm'}
              onPress={confirm}
              style={styles.fill}
            />
          </View>
        </>
      }
    >
      <SearchField
        value={search}
        onChangeText={setSearch}
        placeholder="Search any interest..."
        style={styles.search}
      />
      {!search && (
        <ChipRow
          label="Groups"
          all={ALL_GROUPS}
          options={GROUP_OPTIONS}
          value={group}
          onChange={setGroup}
          gutter={SPACING.lg}
          style={styles.groups}
        />
      )}
      <View style={styles.grid}>
        {matches.length ? (
          <FlashList
            key={group}
            data={matches}
            numColumns={3}
            extraData={keys}
            keyExtractor={({ key }) => key}
            keyboardShouldPersistTaps="handled"
            contentContainerStyle={styles.cells}
            renderItem={({ item }) => (
              <CategoryCell category={item} selected={keys.includes(item.key)} onToggle={toggle} />
            )}
          />
        ) : (
          <EmptyState
            icon="search"
            title={`No categories match "${search}"`}
            message="Add it as a custom category below!"
          />
        )}
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  search: { marginHorizontal: SPACING.lg },
  groups: { marginTop: ROW_GAP },
  grid: { flex: 1, marginTop: ROW_GAP },
  cells: { paddingHorizontal: SPACING.lg - SPACING.xs, paddingBottom: SPACING.md },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  fill: { flex: 1 },
});
