/*
 * Builds the second step of the post form from media, a schedule, a competition, categories and
 * the event format. All values come from the form inside post, and each control hands back just
 * the field it changes through set. Choosing categories happens elsewhere: this step only asks for
 * the picker through onPickCategories and shows the keys that end up in the form. The first
 * selected category also serves as the sport for the competition picker, so the order of that list
 * matters.
 */
import { ScrollView, StyleSheet } from 'react-native';
import { ALL_CATEGORIES_MAP } from '../data/events/feeds/categoryVocabulary';
import { SPACING } from '../theme';
import { Button } from '../ui/Button';
import { ChipRow } from '../ui/ChipRow';
import { FieldGroup } from '../ui/form/FieldGroup';
import { Text } from '../ui/Text';
import { CompetitionPicker } from './CompetitionPicker';
import { categoryLabel } from './categoryChoice';
import { MediaFields } from './MediaFields';
import { EVENT_FORMATS } from './postForm';
import { RemovableChip } from './RemovableChip';
import { ScheduleBuilder } from './ScheduleBuilder';
import type { PostEventForm } from './usePostEvent';

/**
 * Built once at module level because the formats don't depend on the form. Each format is both the
 * stored key and the visible label.
 */
const FORMAT_OPTIONS = EVENT_FORMATS.map((format) => ({ key: format as string, label: format }));

/** Second step: media, categories and format. */
export function MediaStep({ post, onPickCategories }: { post: PostEventForm; onPickCategories: () => void }) {
  const { form, set, isFilled } = post;
  const { selectedCategories, eventType } = form;
  // With no categories selected, sportType is undefined, and if a competition is set the caption
  // asks for the sport. The format row can report no choice when a chip is toggled off, which is
  // stored as an empty string rather than null.
  return (
    <>
      <MediaFields post={post} />
      <ScheduleBuilder form={form} set={set} valid={isFilled('scheduleItems')} />
      <CompetitionPicker
        value={form.competitionId}
        onChange={(competitionId) => set({ competitionId })}
        name={form.newLeague}
        onName={(newLeague) => set({ newLeague })}
        sportType={selectedCategories[0]}
      />
      <FieldGroup label="Categories & Interests" valid={isFilled('selectedCategories')}>
        {selectedCategories.length > 0 && (
          <ScrollView
            horizontal
            showsHorizontalScrollIndicator={false}
            style={styles.strip}
            contentContainerStyle={styles.chips}
          >
            {selectedCategories.map((key) => {
              // A key that isn't in the map gives undefined, hence the optional access: the chip
              // then gets the tag icon and no colour instead of crashing the step.
              const category = ALL_CATEGORIES_MAP[key];
              // Removing filters by key and keeps the order of the rest. Taking the first of two
              // categories away therefore makes the second one the sport passed to
              // CompetitionPicker.
              return (
                <RemovableChip
                  key={key}
                  label={categoryLabel(key)}
                  icon={category?.icon ?? 'tag'}
                  color={category?.color}
                  onRemove={() =>
                    set({
                      selectedCategories: selectedCategories.filter((selectedKey) => selectedKey !== key),
                    })
                  }
                />
              );
            })}
          </ScrollView>
        )}
        {!!form.competitionId && !selectedCategories.length && (
          <Text variant="caption">
            Which sport is it? Football, for example, gets a table with goals and draws.
          </Text>
        )}
        <Button
          kind="secondary"
          icon="tag"
          wide
          label={
            selectedCategories.length
              ? `${selectedCategories.length} selected — tap to change`
              : 'Pick from 1000+ categories'
          }
          onPress={onPickCategories}
        />
      </FieldGroup>
      <FieldGroup label="Event Format" valid={isFilled('eventType')}>
        <ChipRow
          mode="toggle"
          label="Event Format"
          options={FORMAT_OPTIONS}
          bleed={SPACING.lg}
          value={eventType}
          onChange={(format) => set({ eventType: format ?? '' })}
        />
      </FieldGroup>
    </>
  );
}

/**
 * The negative margin and the equal padding cancel out for the first chip, which stays aligned
 * with the fields while the row scrolls to the sheet's edges.
 */
const styles = StyleSheet.create({
  strip: { marginHorizontal: -SPACING.lg },
  chips: { paddingHorizontal: SPACING.lg, gap: SPACING.sm },
});
