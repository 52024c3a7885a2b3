import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { shortDate } from '../../core/time/dates';
import { showToast } from '../../core/toast';
import { withSoftTimeout } from '../../core/withTimeout';
import { capacityStatusOf } from '../../data/events/door/capacityManager';
import { useRead } from '../../data/kit/useRead';
import type { Event } from '../../data/records';
import { LocationService } from '../../device/place/locationService';
import { viewerLocation } from '../../device/place/viewerLocation';
import { isEventUnavailable } from '../../eventkit/eventAvailability';
import { readEvent, refreshViewerStatuses } from '../../eventkit/eventReads';
import { eventStore } from '../../eventkit/eventStore';
import { hasTimeOrPlaceChanged } from '../../eventkit/hasTimeOrPlaceChanged';
import { useLiveEvents } from '../../eventkit/liveEvents';
import { useLocationText } from '../../eventkit/locationText';
import { saveRsvp } from '../../eventkit/rsvp/rsvpActions';
import { rsvpOutbox } from '../../eventkit/rsvp/rsvpOutbox';
import { useAuth } from '../../shell/session/useAuth';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { ListStates } from '../../ui/ListStates';
import { PressableScale } from '../../ui/PressableScale';
import { SkeletonRows } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { suggestWeekendPlans, type WeekendPlan } from './weekendPlans';

const PLAN_FAILED_TEXT = 'Could not plan that one — try again.';
const RSVP_RESULT_TEXTS = { full: PLAN_FAILED_TEXT, failed: PLAN_FAILED_TEXT, stored: null };
const fmtDate = (day: string | null) => shortDate(day, { weekday: true });

interface Props {
  onEventPress?: (event: Event) => void;
}

/** Suggests an event for each of the next weekend days and holidays; a tap plans it. */
export function WeekendPlannerCard({ onEventPress }: Props) {
  const colors = useColors();
  const userId = useAuth().user?.id ?? null;
  const { state, value, reload } = useRead(userId ?? '', async () => {
    if (!userId) return [];
    const fix = await LocationService.getUnasked();
    // Uses the home area if the user doesn't share their position.
    const position = fix ?? (await viewerLocation.whenLoaded());
    return suggestWeekendPlans(userId, position, { weeks: 5, max: 5 });
  });
  useLiveEvents({
    onChanged(event) {
      const suggestedEvent = value
        ?.map((plan) => plan.event ?? plan.nearby)
        .find((suggestion) => suggestion?.id === event.id);
      if (
        suggestedEvent &&
        (isEventUnavailable(event) ||
          capacityStatusOf(event).isSoldOut ||
          hasTimeOrPlaceChanged(suggestedEvent, event))
      )
        reload();
    },
    onMissed: reload,
  });
  const [busy, setBusy] = useState<readonly string[]>([]);
  const [planned, setPlanned] = useState<readonly string[]>([]);
  if (!userId) return null;

  const planIt = async (event: Event, day: string | null) => {
    setBusy((ids) => [...ids, event.id]);
    // Refetch before planning: the user may have an RSVP from another device, and the host may have moved the
    // event.
    await withSoftTimeout(Promise.all([refreshViewerStatuses([event.id], userId), readEvent(event.id)]));
    const unsentRsvp = rsvpOutbox.all().find(({ id }) => id === event.id)?.status;
    const isGoing = (unsentRsvp ?? eventStore.viewerStatus(event.id).rsvp) === 'going';
    if (isGoing || (await saveRsvp(event, userId, 'maybe', RSVP_RESULT_TEXTS))) {
      const { event_date } = eventStore.event(event.id) ?? event;
      const date = event_date === event.event_date ? day : event_date;
      showToast(`Planned for ${fmtDate(date)} — added to your Path Map`, 'success');
      setPlanned((ids) => [...ids, event.id]);
    }
    setBusy((ids) => ids.filter((id) => id !== event.id));
  };

  const plans = (value ?? []).filter(({ event }) => !event || !planned.includes(event.id));
  return (
    <View
      style={[
        styles.card,
        { backgroundColor: colors.surface, borderColor: colors.edge, borderTopColor: colors.edgeTop },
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

interface PlanRowProps extends Props {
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
}: PlanRowProps) {
  const colors = useColors();
  const displayedEvent = event ?? nearby;
  const locationText = useLocationText(event ?? {});
  const details = event
    ? locationText || 'Nearby'
    : `Around that weekend · ${fmtDate(nearby?.event_date ?? null)}`;
  const texts = displayedEvent && (
    <>
      <Text variant="row" numberOfLines={2}>
        {displayedEvent.title}
      </Text>
      <Text variant="caption" color={event ? 'muted' : 'primaryInk'} numberOfLines={3}>
        {details}
      </Text>
    </>
  );
  return (
    <View style={styles.row}>
      <View style={[styles.day, { backgroundColor: colors.fill }]}>
        <Text variant="small" color="text" center style={styles.heavy}>
          {fmtDate(date)}
        </Text>
        <Text variant="small" center numberOfLines={2}>
          {label}
        </Text>
      </View>
      {!displayedEvent ? (
        <Text variant="caption" style={styles.grow}>
          Nothing on yet — be the one to post a Yolv.
        </Text>
      ) : (
        <>
          {onEventPress ? (
            <PressableScale
              accessibilityLabel={`${displayedEvent.title}, ${details}`}
              scaleTo={0.98}
              onPress={() => onEventPress(displayedEvent)}
              style={styles.event}
            >
              {texts}
            </PressableScale>
          ) : (
            <View style={styles.event}>{texts}</View>
          )}
          <Button
            kind={isPlanned ? 'smallDone' : event ? 'small' : 'smallOutline'}
            label={isPlanned ? 'Planned' : 'Plan it'}
            accessibilityLabel={`${isPlanned ? 'Planned' : 'Plan it'}, ${displayedEvent.title}`}
            disabled={isPlanned}
            busy={isBusy}
            onPress={() => onPlan(displayedEvent, event ? date : displayedEvent.event_date)}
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
