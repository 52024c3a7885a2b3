/*
 * Lists the criteria a mission can be targeted by, offers a survey, and shows the saved segments
 * of the business. It fetches nothing and keeps no state: segments come from `hub.business`, and
 * every action goes through `hub.open`, which makes the dashboard show a sheet above the tab.
 * Segments have no editor of their own here, so both the header action and the empty card lead to
 * the mission form.
 */
import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { ListRow } from '../../ui/ListRow';
import { SectionHeader } from '../../ui/SectionHeader';
import { Text } from '../../ui/Text';
import type { HubTabProps } from '../hub/businessHub';
import { HUB_SHEETS } from '../hub/hubSheets';
import { InfoCard } from '../hub/InfoCard';

/** Targeting criteria that affect who sees a mission. The form's other fields are only notes. */
const TARGETING_CRITERIA = [
  ['user', 'Demographics', 'Age, gender'],
  ['map-pin', 'Geographic', 'City'],
  ['music', 'Interests', 'Music genres, food, fashion, hobbies'],
  ['activity', 'Behaviour', 'The kinds of events they open'],
] as const;

/** Shows which users the business can target, and its surveys. */
export default function AudienceTab({ hub }: HubTabProps) {
  const colors = useColors();
  // Read from the hub on each render, so a refetch or a `hub.change` shows up here without any
  // further step.
  const { segments } = hub.business;
  // Opening `mission` with empty props starts a new mission, since no existing one is passed. The
  // ASK button depends on `HUB_SHEETS.survey`, because the sheet map is partial and a name without
  // a loader would open nothing. Dividers are drawn from the second row on (`index > 0`), so none
  // appears above the first. Criteria rows use their label as React key, so labels must stay
  // unique.
  return (
    <View style={styles.page}>
      <SectionHeader
        title="Crowd Segments"
        action={{ label: 'NEW', onPress: () => hub.open('mission', {}) }}
        style={styles.first}
      />
      <View style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.edge }]}>
        <Text variant="row">Advanced Crowd Engine</Text>
        <Text variant="caption">
          Reach by the signals that matter — demographics, location, behaviour and intent
        </Text>
        {TARGETING_CRITERIA.map(([icon, label, examples], index) => (
          <ListRow key={label} icon={icon} title={label} caption={examples} hasDivider={index > 0} />
        ))}
      </View>
      <InfoCard
        icon="message-circle"
        title="Drip Surveys"
        text="Ask your Crowd one question — genres, prices, venues. Served gently (max one per Raroz per 20h), answers are anonymous, results live here."
        end={
          HUB_SHEETS.survey && (
            <Button kind="small" icon="plus" label="ASK" onPress={() => hub.open('survey', {})} />
          )
        }
      />
      {segments.length ? (
        <View role="list" aria-label="Crowd Segments">
          {segments.map(({ id, name, estimated_reach }, index) => (
            <View key={id} role="listitem">
              <ListRow
                icon="users"
                title={name}
                caption={`Est. reach: ${groupThousands(estimated_reach)} vibers`}
                hasDivider={index > 0}
              />
            </View>
          ))}
        </View>
      ) : (
        <InfoCard
          icon="users"
          title="No Crowd segments yet"
          text="Build your first Crowd segment inside the Mission builder."
          onPress={() => hub.open('mission', {})}
        />
      )}
    </View>
  );
}

/**
 * `first` removes the top margin of the opening header, as nothing stands above it on the page.
 */
const styles = StyleSheet.create({
  page: { gap: ROW_GAP },
  first: { marginTop: 0 },
  card: { borderWidth: 1, borderRadius: RADIUS.glass, padding: SPACING.md, gap: 2 },
});
