/*
 * Offers the campaign templates as cards, followed by a button to start without one. It changes no
 * form itself: a press hands the choice to the caller through one of two callbacks.
 */
import { StyleSheet, View } from 'react-native';
import { ROW_GAP, SPACING } from '../../../theme';
import { Button } from '../../../ui/Button';
import { Text } from '../../../ui/Text';
import { InfoCard } from '../../hub/InfoCard';
import { CAMPAIGN_TEMPLATES, type CampaignTemplate } from './templates';

interface TemplatePickerProps {
  /**
   * Receives the whole template, including its targeting and phases, which the card shows only in
   * part.
   */
  onSelect: (template: CampaignTemplate) => void;
  onSkip: () => void;
}

/** Pre-filled missions to start from. */
export function TemplatePicker({ onSelect, onSkip }: TemplatePickerProps) {
  // The note under a card is built from the phase keys: ['pre_event', 'post_event'] reads 'pre
  // event · post event'.
  return (
    <View style={styles.page}>
      <View style={styles.words}>
        <Text variant="cardTitle" accessibilityRole="header">
          Start from a Template
        </Text>
        <Text color="muted">Pick a campaign template and customise it, or start from scratch.</Text>
      </View>
      {CAMPAIGN_TEMPLATES.map((template) => (
        <InfoCard
          key={template.id}
          icon={template.icon}
          color={template.color}
          title={template.label}
          text={template.desc}
          note={template.phases.map((phase) => phase.replace('_', ' ')).join(' · ')}
          onPress={() => onSelect(template)}
        />
      ))}
      <Button kind="secondary" icon="plus" label="Start from scratch" onPress={onSkip} />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { gap: ROW_GAP, paddingTop: SPACING.sm },
  words: { gap: SPACING.xs, marginBottom: SPACING.xs },
});
