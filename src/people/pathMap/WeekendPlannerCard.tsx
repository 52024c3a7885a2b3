import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { tell } from '../../core/tell';
import { shortDate } from '../../core/time/dates';
import { soon } from '../../core/withTimeout';
import { capacityStatus } from '../../data/events/door/capacityManager';
import { useRead } from '../../data/kit/useRead';
import type { Event } from '../../data/records';
import { LocationService } from '../../device/place/locationService';
import { viewerPlace } from '../../device/place/viewerPlace';
import { answer } from '../../eventkit/answer/answering';
import { heldAnswers } from '../../eventkit/answer/heldAnswers';
import { eventStore } from '../../eventkit/eventStore';
import { hasMoved } from '../../eventkit/hasMoved';
import { isOff } from '../../eventkit/isOff';
import { useLiveEvents } from '../../eventkit/liveEvents';
import { usePlaceText } from '../../eventkit/otherCity';
import { readEvent, readOwnMarks } from '../../eventkit/reads';
import { useAuth } from '../../shell/session/useAuth';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { ListStates } from '../../ui/ListStates';
import { PressableScale } from '../../ui/PressableScale';
import { SkeletonRows } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { suggestWeekendPlans, type WeekendPlan } from './weekendPlans';

const NOT_PLANNED = 'Could not plan that one — try again.';
const WORDS = { full: NOT_PLANNED, failed: NOT_PLANNED, stored: null };
const fmtDate = (day: string | null) => shortDate(day, { weekday: true });

interface Props {
  onEventPress?: (event: Event) => void;
}

/** An event for each of the next weekend days and holidays; a tap plans it. */
export function WeekendPlannerCard({ onEventPress }: Props) {
  const roles = useRoles();
  const userId = useAuth().user?.id ?? null;
  const { state, value, reload } = useRead(userId ?? '', async () => {
    if (!userId) return [];
    const fix = await LocationService.getUnasked();
    // "Near you" is near home for whoever keeps their position to themselves.
    const position = fix ?? (await viewerPlace.known());
    return suggestWeekendPlans(userId, position, { weeks: 5, max: 5 });
  });
  useLiveEvents({
    onChanged(event) {
      const known = value?.map((plan) => plan.event ?? plan.nearby).find((one) => one?.id === event.id);
      if (known && (isOff(event) || capacityStatus(event).isSoldOut || hasMoved(known, event))) reload();
    },
    onMissed: reload,
  });
  const [busy, setBusy] = useState<readonly string[]>([]);
  const [planned, setPlanned] = useState<readonly string[]>([]);
  if (!userId) return null;

  const planIt = async (event: Event, day: string | null) => {
    setBusy((ids) => [...ids, event.id]);
    // Whoever has taken a place meanwhile, on the event's page or another device, keeps it; its host may have put it off.
    await soon(Promise.all([readOwnMarks([event.id], userId), readEvent(event.id)]));
    const held = heldAnswers.all().find(({ id }) => id === event.id)?.status;
    const isGoing = (held ?? eventStore.marks(event.id).answer) === 'going';
    if (isGoing || (await answer(event, userId, 'maybe', WORDS))) {
      const { event_date } = eventStore.event(event.id) ?? event;
      const date = event_date === event.event_date ? day : event_date;
      tell(`Planned for ${fmtDate(date)} — added to your Path Map`, 'success');
      setPlanned((ids) => [...ids, event.id]);
    }
    setBusy((ids) => ids.filter((id) => id !== event.id));
  };

  const plans = (value ?? []).filter(({ event }) => !event || !planned.includes(event.id));
  return (
    <View
      style={[
        styles.card,
        { backgroundColor: roles.surface, borderColor: roles.edge, borderTopColor: roles.edgeTop },
      ]}
    >
      <View style={styles.head}>
        <Icon name="calendar-star" material size={20} color="primaryInk" />
        <Text variant="heading" style={styles.grow}>
          Plan your next 5 weekends
        </Text>
      </View>
      <Text variant="caption">
        A Yolv for every upcoming weekend & holiday near you. Tap “Plan it” to lock it onto your Path Map.
      </Text>
      <ListStates
        state={state}
        label="Weekend plans"
        onRetry={reload}
        skeleton={<SkeletonRows count={5} avatar={0} />}
        empty="No upcoming weekends to plan yet — check back soon."
      >
        {plans.map((plan) => (
          <PlanRow
            key={plan.date}
            plan={plan}
            isBusy={busy.includes((plan.event ?? plan.nearby)?.id ?? '')}
            isPlanned={planned.includes(plan.nearby?.id ?? '')}
            onPlan={planIt}
            onEventPress={onEventPress}
          />
        ))}
      </ListStates>
    </View>
  );
}

interface RowProps extends Props {
  plan: WeekendPlan;
  isBusy: boolean;
  isPlanned: boolean;
  onPlan: (event: Event, day: string | null) => void;
}

function PlanRow({
  plan: { date, label, event, nearby },
  isBusy,
  isPlanned,
  onPlan,
  onEventPress,
}: RowProps) {
  const roles = useRoles();
  const shown = event ?? nearby;
  const place = usePlaceText(event ?? {});
  const line = event ? place || 'Nearby' : `Around that weekend · ${fmtDate(nearby?.event_date ?? null)}`;
  const words = shown && (
    <>
      <Text variant="row" numberOfLines={2}>
        {shown.title}
      </Text>
      <Text variant="caption" color={event ? 'muted' : 'primaryInk'} numberOfLines={3}>
        {line}
      </Text>
    </>
  );
  return (
    <View style={styles.row}>
      <View style={[styles.day, { backgroundColor: roles.fill }]}>
        <Text variant="small" color="text" center style={styles.heavy}>
          {fmtDate(date)}
        </Text>
        <Text variant="small" center numberOfLines={2}>
          {label}
        </Text>
      </View>
      {!shown ? (
        <Text variant="caption" style={styles.grow}>
          Nothing on yet — be the one to post a Yolv.
        </Text>
      ) : (
        <>
          {onEventPress ? (
            <PressableScale
              accessibilityLabel={`${shown.title}, ${line}`}
              scaleTo={0.98}
              onPress={() => onEventPress(shown)}
              style={styles.event}
            >
              {words}
            </PressableScale>
          ) : (
            <View style={styles.event}>{words}</View>
          )}
          <Button
            kind={isPlanned ? 'smallDone' : event ? 'small' : 'smallOutline'}
            label={isPlanned ? 'Planned' : 'Plan it'}
            accessibilityLabel={`${isPlanned ? 'Planned' : 'Plan it'}, ${shown.title}`}
            disabled={isPlanned}
            busy={isBusy}
            onPress={() => onPlan(shown, event ? date : shown.event_date)}
          />
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: ROW_GAP, padding: SPACING.md, borderWidth: 1, borderRadius: RADIUS.card },
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  grow: { flex: 1, minWidth: 0 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: ROW_GAP },
  day: { width: 100, paddingVertical: SPACING.sm, paddingHorizontal: 2, borderRadius: 12 },
  heavy: { fontWeight: '800' },
  event: { flex: 1, minWidth: 96, minHeight: 44, justifyContent: 'center', borderRadius: 8 },
});
