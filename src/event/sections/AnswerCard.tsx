import { StyleSheet, View } from 'react-native';
import { ANSWERS } from '../../eventkit/answers';
import { openDoor } from '../../shell/doors';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { ChoiceTile } from '../../ui/ChoiceTile';
import { GlitterBurst } from '../../ui/effects/GlitterBurst';
import { GlassView } from '../../ui/glass/GlassView';
import { Text } from '../../ui/Text';
import type { OfPage } from '../useEventPage';

/** Is the viewer coming? */
export function AnswerCard({ page }: OfPage) {
  const { standing, isSoldOut, canAnswer } = page;
  if (!canAnswer) return null;
  return (
    <GlassView style={styles.card}>
      <Text variant="over">Vibe</Text>
      <View role="radiogroup" aria-label="Are you going?" style={styles.row}>
        {ANSWERS.map(({ status, label, icon }) => (
          <ChoiceTile
            key={status}
            role="radio"
            icon={icon}
            label={label}
            selected={standing.answer === status}
            disabled={status === 'going' && isSoldOut && standing.answer !== 'going'}
            onPress={() => void page.answer(status)}
          >
            {status === 'going' && <GlitterBurst trigger={page.locked} size={150} />}
          </ChoiceTile>
        ))}
      </View>
      {standing.answer === 'going' && (
        <Button
          kind="soft"
          icon="ticket-outline"
          material
          label="Show Ticket"
          onPress={() =>
            openDoor('rsvp', {
              event: page.event,
              showTicket: true,
              // The answer can be changed there too.
              onRsvped: () => void page.refresh(),
            })
          }
        />
      )}
    </GlassView>
  );
}

const styles = StyleSheet.create({
  card: { padding: SPACING.md, gap: SPACING.md },
  row: { flexDirection: 'row', gap: SPACING.sm },
});
