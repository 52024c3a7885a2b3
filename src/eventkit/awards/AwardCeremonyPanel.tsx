import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { useMinute } from '../../core/hooks/useMinute';
import { leadingNumber } from '../../core/money/amount';
import { messageOf } from '../../core/text/mask';
import { localDay } from '../../core/time/time';
import { showToast } from '../../core/toast';
import { type Award, AwardManager } from '../../data/events/night/awardManager';
import { useRead } from '../../data/kit/useRead';
import { NotificationService } from '../../data/notifications/notificationService';
import type { Event } from '../../data/records';
import type { Person } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { SIGNAL_COLORS, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { EditableList } from '../../ui/form/EditableList';
import type { RowContent } from '../../ui/form/EditableRow';
import { useRowEditor } from '../../ui/form/useRowEditor';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { RecipientSuggestions } from './RecipientSuggestions';

const RECIPIENT_REFUSED = 'not possible with this person';

const recipientNameOf = ({ display_name, username }: Person) => display_name || username;

interface AwardCeremonyPanelProps {
  event: Pick<Event, 'id' | 'category'>;
}

/** Lets the event's team create awards as drafts or publish them. */
export function AwardCeremonyPanel({ event }: AwardCeremonyPanelProps) {
  const userId = useAuth().user?.id ?? '';
  const season = localDay(useMinute()).slice(0, 4);
  const awards = useRead(event.id, () => AwardManager.listForEvent(event.id, false));
  const [winner, setWinner] = useState<Person | null>(null);
  const isPublished = useRef(false);
  const categories = AwardManager.getCategoriesForEvent(event.category);

  const editor = useRowEditor({
    eventId: event.id,
    reload: awards.reload,
    store: {
      async create(eventId, { stat_value, ...award }) {
        const recipient_user_id =
          winner && recipientNameOf(winner) === award.recipient_name ? winner.id : null;
        const fields = { ...award, recipient_user_id, stat_value: leadingNumber(stat_value) };
        const { id } = await AwardManager.create(
          eventId,
          { ...fields, is_published: isPublished.current },
          userId,
        ).catch((error: unknown) => {
          // The backend refuses awards from strangers to minors. Blocks use this text too, so that it doesn't
          // reveal the reason.
          if (!recipient_user_id || !messageOf(error).toLowerCase().includes(RECIPIENT_REFUSED)) throw error;
          setWinner(null);
          throw new Error(
            'Not possible until they answer the event or follow you. Save again for their name alone.',
          );
        });
        if (isPublished.current && recipient_user_id) await NotificationService.send('rating', id);
      },
      delete: AwardManager.delete,
    },
    messages: {
      added: 'Award saved',
      removal: { title: 'Delete', message: 'Delete this award?', action: 'Delete' },
    },
    fields: [
      {
        key: 'category',
        label: 'Award category *',
        kind: 'choice',
        options: categories.map(({ key, label, icon }) => ({ key, label: `${icon} ${label}` })),
        start: categories[0].key,
        fills: (awardKey: string) => {
          const { label, icon } = categories.find(({ key }) => key === awardKey) ?? categories[0];
          return { award_label: label, award_icon: icon };
        },
      },
      {
        key: 'recipient_name',
        label: 'Recipient *',
        placeholder: 'Search by username or enter name…',
        required: 'Missing fields. Select a category and enter a recipient name.',
      },
      {
        key: 'award_label',
        label: 'Award name *',
        placeholder: 'e.g. Golden Boot, Best Speaker…',
        start: categories[0].label,
      },
      { key: 'award_icon', label: 'Icon', placeholder: '🏆', start: categories[0].icon },
      {
        key: 'stat_value',
        label: 'Stat value',
        placeholder: 'e.g. 12',
        keyboard: 'decimal-pad',
        isHalfWidth: true,
      },
      { key: 'stat_label', label: 'Stat label', placeholder: 'goals, points…', isHalfWidth: true },
      { key: 'season', label: 'Season', placeholder: '2024 or 2024/25', start: season },
      { key: 'notes', label: 'Notes', placeholder: 'Additional context…', multiline: true },
    ],
  });

  const add = () => {
    setWinner(null);
    editor.add();
  };
  const save = (publish: boolean) => () => {
    isPublished.current = publish;
    return editor.save();
  };
  const recipientName = String(editor.form.recipient_name ?? '');
  const rowContentOf = (award: Award): RowContent => ({
    title: `${award.award_icon || '🏆'} ${award.award_label ?? ''}`.trim(),
    mark: award.is_published && <PublishedNote />,
    lines: [
      [award.recipient_name && { text: award.recipient_name, tone: 'strong' }],
      [award.stat_value !== null && `${award.stat_value} ${award.stat_label ?? ''}`.trim()],
    ],
    end: !award.is_published && <PublishAwardButton award={award} onFinished={awards.reload} />,
  });

  return (
    <EditableList
      title="Awards & Recognition"
      list={awards}
      editor={{ ...editor, add, save: save(false) }}
      contentOf={rowContentOf}
      canEdit={false}
      add="Create Award"
      empty={['🏆', 'No awards created yet']}
      sheet={{
        title: 'Create Award',
        saveLabel: 'Save Draft',
        publish: { label: 'Publish Award', onPress: save(true) },
        below: {
          recipient_name: recipientName.trim() !== '' &&
            (!winner || recipientNameOf(winner) !== recipientName) && (
              <RecipientSuggestions
                name={recipientName}
                onChoose={(person) => {
                  setWinner(person);
                  editor.change('recipient_name', recipientNameOf(person));
                }}
              />
            ),
        },
      }}
    />
  );
}

function PublishedNote() {
  const colors = useColors();
  const ink = colors.ink(SIGNAL_COLORS.success);
  return (
    <View style={styles.published}>
      <Icon name="check-circle" size={12} color={ink} />
      <Text variant="small" color={ink}>
        Published
      </Text>
    </View>
  );
}

interface PublishAwardButtonProps {
  award: Award;
  onFinished: () => void;
}

function PublishAwardButton({ award, onFinished }: PublishAwardButtonProps) {
  const [isBusy, startWork, endWork] = useBusy();
  const publish = async () => {
    if (!startWork()) return;
    try {
      await AwardManager.publish(award.id);
      if (award.recipient_user_id) void NotificationService.send('rating', award.id);
    } catch (error) {
      showToast(messageOf(error) || 'Could not publish the award. Try again.', 'error');
    } finally {
      endWork();
      onFinished();
    }
  };
  return (
    <Button
      kind="smallOutline"
      color={SIGNAL_COLORS.success}
      label="Publish"
      accessibilityLabel={`Publish ${award.award_label ?? 'award'}`}
      busy={isBusy}
      onPress={() => void publish()}
    />
  );
}

const styles = StyleSheet.create({
  published: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
});
