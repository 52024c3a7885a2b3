import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import { isFlatRecord } from '../../core/text/records';
import { RouteManager, type SharedRoute } from '../../data/ranking/routeManager';
import { haptics } from '../../device/haptics';
import { ReportButton } from '../../eventkit/ReportButton';
import { openSignIn } from '../../shell/screens';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Button } from '../../ui/Button';
import { GlassView } from '../../ui/glass/GlassView';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { useExploreContext } from './exploreContext';

const STOP_ICONS = ['glass-wine', 'music', 'map-marker', 'flag'];

interface RouteStop {
  title?: string;
  name?: string;
  icon?: string;
}

/** Returns the route's `steps`, or its `stops` if it has no steps. */
function stopsOf({ steps, stops }: Pick<SharedRoute, 'steps' | 'stops'>): RouteStop[] {
  const lists = [steps, stops].map((list) => (Array.isArray(list) ? list.filter(isFlatRecord) : []));
  return lists.find((list) => list.length) ?? [];
}

/** Returns the route's own score, or else the number of people who joined. */
function scoreText(score: unknown, joinCount: number) {
  if (typeof score === 'number' && score)
    return score < 1000 ? String(Math.round(score)) : `${(score / 1000).toFixed(1)}k`;
  if (typeof score === 'string' && score) return score;
  return joinCount > 0 ? String(joinCount) : '';
}

/** Route through several places that others can join. */
export function RouteJourneyCard({ route }: { route: SharedRoute }) {
  const colors = useColors();
  const { userId } = useExploreContext();
  const change = useOptimisticWrite();
  const [localState, setLocalState] = useState<{ route: SharedRoute; isJoined: boolean; isBusy?: boolean }>({
    route,
    isJoined: route.is_joined,
  });
  // A reloaded route replaces the local state.
  const { isJoined, isBusy } =
    localState.route === route ? localState : { isJoined: route.is_joined, isBusy: false };
  const joinCount = Math.max(0, route.join_count + Number(isJoined) - Number(route.is_joined));
  const color = route.color || colors.primary;
  const stops = stopsOf(route);
  const authorName = route.profiles?.username || route.author;
  const score = scoreText(route.vibe_score, joinCount);

  const toggle = async () => {
    if (!userId) return void openSignIn();
    if (isBusy) return;
    haptics.medium();
    const next = !isJoined;
    await change({
      apply: () => setLocalState({ route, isJoined: next, isBusy: true }),
      write: () => (next ? RouteManager.join : RouteManager.leave)(route.id, userId),
      undo: () => setLocalState({ route, isJoined: !next }),
      message: next
        ? 'You could not join this route. Please try again.'
        : 'You are still on this route. Please try again.',
    });
    setLocalState((now) => ({ ...now, isBusy: false }));
  };

  return (
    <GlassView style={styles.card}>
      <View style={styles.line}>
        <Text variant="over" color={colors.ink(color)}>
          Royal route
        </Text>
        <View style={styles.end}>
          {!!score && <Text variant="small">{`🔥 ${score} Ravazu`}</Text>}
          {route.user_id !== userId && (
            <ReportButton kind="route" id={route.id} subject={`route ${route.title || ''}`} />
          )}
        </View>
      </View>
      <Text variant="cardTitle" numberOfLines={2}>
        {route.title || 'Unnamed Route'}
      </Text>
      {!!route.description && (
        <Text variant="cardBody" color="muted" numberOfLines={2}>
          {route.description}
        </Text>
      )}
      {stops.length > 0 && (
        <ScrollView horizontal showsHorizontalScrollIndicator={false} style={styles.path}>
          <View style={styles.stops}>
            <View style={[styles.way, { backgroundColor: color }]} />
            {stops.map((stop, index) => (
              <View key={index} style={styles.stop}>
                <View style={[styles.dot, { backgroundColor: color }]}>
                  {stop.icon ? (
                    <Icon
                      material
                      name={STOP_ICONS.includes(stop.icon) ? stop.icon : 'map-marker'}
                      size={14}
                      color={colors.on(color)}
                    />
                  ) : (
                    <Text variant="small" color={colors.on(color)}>
                      {index + 1}
                    </Text>
                  )}
                </View>
                <Text variant="small" color="text" numberOfLines={2} center style={styles.name}>
                  {stop.title || stop.name}
                </Text>
              </View>
            ))}
          </View>
        </ScrollView>
      )}
      <View style={styles.line}>
        <Avatar
          name={authorName}
          url={route.profiles?.avatar_url ?? route.author_avatar}
          size={28}
          color={color}
        />
        <Text variant="caption" numberOfLines={2} style={styles.maker}>
          {`by @${authorName || 'Raroz'}`}
          {joinCount > 0 && <Text variant="small" color="text">{` · ${joinCount} joined`}</Text>}
        </Text>
        <Button
          kind={isJoined ? 'smallDone' : 'smallSoft'}
          color={color}
          label={isJoined ? 'Joined' : 'Join route'}
          accessibilityLabel={`${isJoined ? 'Leave' : 'Join'} ${route.title || 'this route'}`}
          busy={isBusy}
          onPress={() => void toggle()}
        />
      </View>
    </GlassView>
  );
}

const styles = StyleSheet.create({
  card: { padding: SPACING.md, gap: SPACING.sm, borderRadius: RADIUS.glass },
  line: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: SPACING.sm },
  end: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs, flexShrink: 1 },
  path: { marginHorizontal: -SPACING.md },
  stops: { flexDirection: 'row', paddingHorizontal: SPACING.md - 8, paddingVertical: SPACING.xs },
  way: { position: 'absolute', top: 17, left: 48, right: 48, height: 2, opacity: 0.45 },
  stop: { width: 96, alignItems: 'center', gap: SPACING.xs },
  dot: { width: 28, height: 28, borderRadius: 14, alignItems: 'center', justifyContent: 'center' },
  name: { maxWidth: 88, paddingHorizontal: ROW_GAP / 4 },
  maker: { flex: 1, minWidth: 0 },
});
