import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { inKm } from '../core/text/grouped';
import {
  COMMUNITY_TAG_GROUPS,
  describeAudience,
  GENDER_OPTIONS,
  hasAudienceTargeting,
  LANGUAGE_OPTIONS,
} from '../data/events/audience';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../theme';
import { ChipRow } from '../ui/ChipRow';
import { Group } from '../ui/form/Group';
import { TickRow } from '../ui/form/TickRow';
import { Icon } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { TextField } from '../ui/TextField';
import { buildAudiencePreview } from './audience';
import { AUDIENCE_LETTERS, type PostForm } from './form';

const withEmoji = (options: { key: string; label: string; emoji: string }[]) =>
  options.map(({ key, label, emoji }) => ({ key, label: `${emoji} ${label}` }));
const GENDERS = withEmoji(GENDER_OPTIONS);
const COMMUNITIES = Object.entries(COMMUNITY_TAG_GROUPS).map(
  ([name, tags]) => [name, withEmoji(tags)] as const,
);
const DISTANCES = [0, 5, 20, 50, 100].map((km) => ({
  key: String(km),
  label: km ? inKm(km) : 'Anywhere',
}));
const NAMES = [
  ['clansText', 'Clan name(s) — isiduko', 'e.g. Madiba, Radebe (comma-separated)'],
  ['surnamesText', 'Surname(s)', 'e.g. Dlamini (comma-separated)'],
  ['careersText', 'Professions — invite by career', 'e.g. Model, DJ, Event Planner (comma-separated)'],
  ['villagesText', 'Home village / area', 'e.g. Qunu, Soweto (comma-separated)'],
] as const;

interface AudiencePanelProps {
  form: PostForm;
  set: (changes: Partial<PostForm>) => void;
}

/** Whom the event is meant for. */
export function AudiencePanel({ form, set }: AudiencePanelProps) {
  const roles = useRoles();
  const [audienceOpen, setAudienceOpen] = useState(false);
  const audience = buildAudiencePreview(form);
  const isTargeted = hasAudienceTargeting(audience);
  const ink = isTargeted ? 'primaryInk' : 'text';
  return (
    <View
      style={[
        styles.box,
        {
          backgroundColor: isTargeted ? roles.tint : roles.fill,
          borderColor: isTargeted ? roles.tintLine : roles.line,
        },
      ]}
    >
      <PressableScale
        accessibilityLabel="Who is this for?"
        accessibilityState={{ expanded: audienceOpen }}
        scaleTo={0.98}
        onPress={() => setAudienceOpen(!audienceOpen)}
        style={styles.head}
      >
        <Icon name="target" color={ink} />
        <View style={styles.text}>
          <Text variant="row" color={ink}>
            Who is this for?
          </Text>
          <Text variant="caption" numberOfLines={1}>
            {describeAudience(audience)} — tap to {audienceOpen ? 'collapse' : 'target'}
          </Text>
        </View>
        <Icon name={audienceOpen ? 'chevron-up' : 'chevron-down'} size={18} color="muted" />
      </PressableScale>
      {audienceOpen && (
        <View style={styles.panel}>
          <Text variant="cardBody" color="muted">
            Leave it all blank to reach everyone. Anything you pick delivers this Yolv straight to matching
            people's feeds. We only ever match what users chose to share on their own profile.
          </Text>
          {/* A coach whose trials are for girls would count on it. */}
          <Text variant="cardBody">
            {form.matchAll
              ? "Pick more than an age, and it reaches no under-18s who don't follow you."
              : "Under-18s who don't follow you are matched by age alone."}
          </Text>
          <Group label="Gender">
            <ChipRow
              wrap
              small
              mode="many"
              label="Gender"
              options={GENDERS}
              value={form.genders}
              onChange={(genders) => set({ genders })}
            />
          </Group>
          {COMMUNITIES.map(([name, tags]) => (
            <Group key={name} label={name}>
              <ChipRow
                wrap
                small
                mode="many"
                label={name}
                options={tags}
                value={form.community_tags}
                onChange={(community_tags) => set({ community_tags })}
              />
            </Group>
          ))}
          <Group label="Language">
            <ChipRow
              wrap
              small
              mode="many"
              label="Language"
              options={LANGUAGE_OPTIONS}
              value={form.languages}
              onChange={(languages) => set({ languages })}
            />
          </Group>
          {NAMES.map(([field, label, placeholder]) => (
            <TextField
              key={field}
              label={label}
              placeholder={placeholder}
              most={AUDIENCE_LETTERS}
              value={form[field]}
              onChangeText={(text) => set({ [field]: text })}
            />
          ))}
          <Group label="Distance from venue">
            <ChipRow
              wrap
              small
              label="Distance from venue"
              options={DISTANCES}
              value={String(form.radius_km)}
              onChange={(km) => set({ radius_km: Number(km) })}
            />
          </Group>
          <TickRow
            title={
              form.matchAll ? 'Must match ALL of the above (strict)' : 'Match ANY of the above (wider reach)'
            }
            value={form.matchAll}
            onChange={(matchAll) => set({ matchAll })}
          />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  box: { borderRadius: RADIUS.glass, borderWidth: 1 },
  head: {
    minHeight: 64,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingHorizontal: SPACING.md,
    paddingVertical: 10,
  },
  text: { flex: 1, minWidth: 0 },
  panel: { gap: SPACING.md, paddingHorizontal: SPACING.md, paddingBottom: SPACING.md },
});
