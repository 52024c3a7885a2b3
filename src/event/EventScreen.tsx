import { useState } from 'react';
import { RefreshControl, ScrollView, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { CAN_PULL } from '../device/pull';
import { type DoorProps, hasDoor, openDoor } from '../shell/doors';
import { alpha, COLUMN, GUTTER, PAGE_END, RADIUS, SPACING, useRoles } from '../theme';
import { ColumnWidth } from '../ui/Column';
import { gradient } from '../ui/gradient';
import { IconButton } from '../ui/IconButton';
import { useSidebarWidth } from '../ui/overlay/beside';
import { Sheet } from '../ui/overlay/Sheet';
import { useWindow } from '../ui/useWindow';
import { EventBody } from './EventBody';
import { Hero } from './Hero';
import { pageLayout } from './pageLayout';
import { useEventPage } from './useEventPage';

/** The page of one event: the poster come alive. */
export default function EventScreen({ event: given, onClose }: DoorProps<'event'>) {
  const roles = useRoles();
  const window = useWindow();
  const sidebar = useSidebarWidth();
  const insets = useSafeAreaInsets();
  const page = useEventPage(given);
  const [isRefreshing, setRefreshing] = useState(false);
  const { event, userId, rights } = page;
  const layout = pageLayout(window.width - (window.wide ? sidebar : 0), window.height, event.poster_mode);

  const refresh = async () => {
    setRefreshing(true);
    await page.refresh();
    setRefreshing(false);
  };

  const text = (
    <ScrollView
      style={styles.fill}
      contentContainerStyle={{ paddingTop: SPACING.lg, paddingBottom: PAGE_END + insets.bottom }}
      refreshControl={
        CAN_PULL ? (
          <RefreshControl
            refreshing={isRefreshing}
            tintColor={roles.primary}
            onRefresh={() => void refresh()}
          />
        ) : undefined
      }
      keyboardShouldPersistTaps="handled"
    >
      <ColumnWidth value={layout.column}>
        <EventBody page={page} isBeside={layout.isBeside} />
      </ColumnWidth>
    </ScrollView>
  );

  const light = gradient(
    `radial-gradient(circle at 100% 85%, ${alpha(roles.primary, 0.11)}, ${alpha(roles.primary, 0)} 40%)`,
  );

  return (
    <Sheet
      kind="full"
      label={event.title ? `Event details: ${event.title}` : 'Event details'}
      header={null}
      scroll={false}
      padded={false}
      width={layout.isBeside ? layout.width : COLUMN.feed}
      onClose={onClose}
    >
      <View style={layout.isBeside ? [styles.beside, light] : styles.fill}>
        <Hero
          page={page}
          width={layout.hero.width}
          height={layout.hero.height}
          covered={layout.isBeside ? 0 : RADIUS.card}
          onClose={onClose}
        />
        <View
          style={
            layout.isBeside
              ? styles.fill
              : [styles.page, { backgroundColor: roles.background, borderTopColor: roles.edgeTop }]
          }
        >
          {text}
        </View>
      </View>
      {!!userId && hasDoor('eventChat') && (
        <IconButton
          kind="floating"
          icon="message-circle"
          label="Event Chat"
          onPress={() => openDoor('eventChat', { event, canModerate: rights.canModerate })}
          style={[styles.chat, { bottom: insets.bottom + GUTTER }]}
        />
      )}
    </Sheet>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  // Its corners cut nothing off: that would have the whole page painted anew for every frame that moves below.
  page: {
    flex: 1,
    marginTop: -RADIUS.card,
    borderTopLeftRadius: RADIUS.card,
    borderTopRightRadius: RADIUS.card,
    borderTopWidth: 1,
  },
  beside: { flex: 1, flexDirection: 'row', padding: SPACING.lg, paddingBottom: 0, gap: GUTTER },
  chat: { position: 'absolute', right: GUTTER },
});
