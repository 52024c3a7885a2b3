import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { withKmUnit } from '../core/text/numbers';
import {
  COMMUNITY_TAG_GROUPS,
  describeAudience,
  GENDER_OPTIONS,
  hasAudienceTargeting,
  LANGUAGE_OPTIONS,
} from '../data/events/audience';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../theme';
import { ChipRow } from '../ui/ChipRow';
import { CheckboxRow } from '../ui/form/CheckboxRow';
import { FieldGroup } from '../ui/form/FieldGroup';
import { Icon } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { TextField } from '../ui/TextField';
import { buildAudiencePreview } from './eventAudience';
import { MAX_NAME_LIST_LENGTH, type PostForm } from './postForm';

const toEmojiOptions = (options: { key: string; label: string; emoji: string }[]) =>
  options.map(({ key, label, emoji }) => ({ key, label: `${emoji} ${label}` }));
const GENDERS = toEmojiOptions(GENDER_OPTIONS);
const COMMUNITY_OPTIONS = Object.entries(COMMUNITY_TAG_GROUPS).map(
  ([name, tags]) => [name, toEmojiOptions(tags)] as const,
);
const DISTANCE_OPTIONS = [0, 5, 20, 50, 100].map((km) => ({
  key: String(km),
  label: km ? withKmUnit(km) : 'Anywhere',
}));
const NAME_FIELDS = [
  ['clansText', 'Clan name(s) — isiduko', 'e.g. Madiba, Radebe (comma-separated)'],
  ['surnamesText', 'Surname(s)', 'e.g. Dlamini (comma-separated)'],
  ['careersText', 'Professions — invite by career', 'e.g. Model, DJ, Event Planner (comma-separated)'],
  ['villagesText', 'Home village / area', 'e.g. Qunu, Soweto (comma-separated)'],
] as const;

interface AudiencePanelProps {
  form: PostForm;
  set: (changes: Partial<PostForm>) => void;
}

export function AudiencePanel({ form, set }: AudiencePanelProps) {
  const colors = useColors();
  const [audienceOpen, setAudienceOpen] = useState(false);
  const audience = buildAudiencePreview(form);
  const hasTargeting = hasAudienceTargeting(audience);
  const ink = hasTargeting ? 'primaryInk' : 'text';
  return (
    <View
      style={[
        styles.box,
        {
          backgroundColor: hasTargeting ? colors.tint : colors.fill,
          borderColor: hasTargeting ? colors.tintLine : colors.line,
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
          {/* Warns that targeting excludes most under-18s, e.g. when a coach posts trials for girls. */}
          <Text variant="cardBody">
            {form.matchAll
              ? "Pick more than an age, and it reaches no under-18s who don't follow you."
              : "Under-18s who don't follow you are matched by age alone."}
          </Text>
          <FieldGroup label="Gender">
            <ChipRow
              wrap
              small
              mode="many"
              label="Gender"
              options={GENDERS}
              value={form.genders}
              onChange={(genders) => set({ genders })}
            />
          </FieldGroup>
          {COMMUNITY_OPTIONS.map(([name, tags]) => (
            <FieldGroup key={name} label={name}>
              <ChipRow
                wrap
                small
                mode="many"
                label={name}
                options={tags}
                value={form.community_tags}
                onChange={(community_tags) => set({ community_tags })}
              />
            </FieldGroup>
          ))}
          <FieldGroup label="Language">
            <ChipRow
              wrap
              small
              mode="many"
              label="Language"
              options={LANGUAGE_OPTIONS}
              value={form.languages}
              onChange={(languages) => set({ languages })}
            />
          </FieldGroup>
          {NAME_FIELDS.map(([field, label, placeholder]) => (
            <TextField
              key={field}
              label={label}
              placeholder={placeholder}
              characterLimit={MAX_NAME_LIST_LENGTH}
              value={form[field]}
              onChangeText={(text) => set({ [field]: text })}
            />
          ))}
          <FieldGroup label="Distance from venue">
            <ChipRow
              wrap
              small
              label="Distance from venue"
              options={DISTANCE_OPTIONS}
              value={String(form.radius_km)}
              onChange={(km) => set({ radius_km: Number(km) })}
            />
          </FieldGroup>
          <CheckboxRow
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
