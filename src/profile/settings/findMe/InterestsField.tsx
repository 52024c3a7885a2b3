import { StyleSheet, View } from 'react-native';
import { categoryOfInterest } from '../../../core/text/interest';
import { ALL_CATEGORIES_MAP, interestLabel } from '../../../data/events/feeds/categoryVocabulary';
import { openScreen } from '../../../shell/screens';
import { SPACING } from '../../../theme';
import { Button } from '../../../ui/Button';
import { Pill } from '../../../ui/Pill';
import { Text } from '../../../ui/Text';
import type { FindMeForm } from './useFindMeForm';

const MAX_INTERESTS = 15;

const toCategoryKey = (interest: string) => {
  const key = categoryOfInterest(interest);
  return ALL_CATEGORIES_MAP[key] ? key : interest;
};

export function InterestsField({ form }: { form: FindMeForm }) {
  // Interests from the sign-up are stored as labels; the picker needs their keys.
  const keys = [...new Set(form.list('interests').map(toCategoryKey))];
  const set = (next: string[]) => form.setList('interests', next);
  const count = keys.length;
  return (
    <>
      <Text variant="caption">
        {count
          ? `${count} ${count === 1 ? 'interest' : 'interests'} selected — shown to nearby vibers.`
          : 'Add your interests to help people discover you.'}
      </Text>
      {count > 0 && (
        <View style={styles.pills}>
          {keys.slice(0, MAX_INTERESTS).map((key) => (
            <Pill
              key={key}
              small
              icon="x"
              label={interestLabel(key)}
              accessibilityLabel={`Remove ${interestLabel(key)}`}
              onPress={() => set(keys.filter((otherKey) => otherKey !== key))}
            />
          ))}
          {count > MAX_INTERESTS && <Text variant="caption">+{count - MAX_INTERESTS} more</Text>}
        </View>
      )}
      <Button
        kind="secondary"
        icon="plus"
        label={count ? 'Edit interests' : 'Choose from 1000+ interests'}
        wide
        onPress={() => openScreen('categories', { title: 'My Interests', selected: keys, onConfirm: set })}
      />
    </>
  );
}

const styles = StyleSheet.create({
  pills: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACING.sm },
});
