import { StyleSheet, View } from 'react-native';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../../../theme';
import { Button } from '../../../ui/Button';
import { Icon } from '../../../ui/Icon';
import { PressableScale } from '../../../ui/PressableScale';
import { Text } from '../../../ui/Text';
import { CAMPAIGN_TEMPLATES, type CampaignTemplate } from './templates';

interface TemplatePickerProps {
  onSelect: (template: CampaignTemplate) => void;
  onSkip: () => void;
}

/** Missions that are half written. */
export function TemplatePicker({ onSelect, onSkip }: TemplatePickerProps) {
  const roles = useRoles();
  return (
    <View style={styles.page}>
      <View style={styles.words}>
        <Text variant="cardTitle" accessibilityRole="header">
          Start from a Template
        </Text>
        <Text color="muted">Pick a campaign template and customise it, or start from scratch.</Text>
      </View>
      {CAMPAIGN_TEMPLATES.map((template) => (
        <PressableScale
          key={template.id}
          accessibilityLabel={`${template.label}, ${template.desc}`}
          haptic="medium"
          scaleTo={0.98}
          onPress={() => onSelect(template)}
          style={[styles.card, { backgroundColor: roles.fill }]}
        >
          <View style={[styles.sign, { backgroundColor: roles.soft(template.color) }]}>
            <Icon name={template.icon} size={20} color={roles.softInk(template.color)} />
          </View>
          <View style={styles.text}>
            <Text variant="row">{template.label}</Text>
            <Text variant="caption">{template.desc}</Text>
            <Text variant="small">{template.phases.map((phase) => phase.replace('_', ' ')).join(' · ')}</Text>
          </View>
          <Icon name="chevron-right" size={17} color="muted" />
        </PressableScale>
      ))}
      <Button kind="secondary" icon="plus" label="Start from scratch" onPress={onSkip} />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { gap: ROW_GAP, paddingTop: SPACING.sm },
  words: { gap: SPACING.xs, marginBottom: SPACING.xs },
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    borderRadius: RADIUS.glass,
    padding: SPACING.md,
  },
  sign: {
    width: 44,
    height: 44,
    borderRadius: RADIUS.input,
    alignItems: 'center',
    justifyContent: 'center',
  },
  text: { flex: 1, minWidth: 0, gap: 2 },
});
