import { StyleSheet, View } from 'react-native';
import { MARKET_TABS } from '../../data/economy/market';
import { openWallet } from '../../shell/openWallet';
import { openScreen, openSignIn } from '../../shell/screens';
import { GUTTER, ROW_GAP, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { ChipRow } from '../../ui/ChipRow';
import { Pill } from '../../ui/Pill';
import { Rail } from '../../ui/Rail';
import { Tabs } from '../../ui/Tabs';
import { Text } from '../../ui/Text';
import { MARKET_RADII, type useMarket } from './useMarket';

interface Props {
  market: ReturnType<typeof useMarket>;
  onPostGig: () => void;
}

export function MarketHeader({ market, onPostGig }: Props) {
  const { userId, isGigMode, hasLocation } = market;
  const requireSignIn = (act: () => void) => () => (userId ? act() : void openSignIn());
  return (
    <View style={styles.head}>
      <Rail label="What to do" bleed={GUTTER} gap={SPACING.sm}>
        {isGigMode ? (
          <Pill icon="plus" label="Post Gig" onPress={() => market.openForm(onPostGig)} />
        ) : (
          <Pill icon="grid" label="My Hub" onPress={requireSignIn(() => openScreen('providerHub', {}))} />
        )}
        <Pill icon="calendar" label="My Bookings" onPress={requireSignIn(() => void openWallet())} />
        <Pill
          icon={isGigMode ? 'zap' : 'briefcase'}
          label={isGigMode ? 'Gig Mode ON' : 'Gig Mode'}
          selected={isGigMode}
          onPress={() => market.setGigMode(!isGigMode)}
        />
      </Rail>
      <Tabs
        label="Kind of help"
        items={MARKET_TABS.map((key) => ({ key, label: key }))}
        value={market.tab}
        onChange={market.setTab}
      />
      {hasLocation ? (
        <ChipRow
          label="Radius"
          options={MARKET_RADII.map((key) => ({ key, label: key }))}
          value={market.radius}
          onChange={market.setRadius}
          bleed={GUTTER}
          after={<Text color="muted">radius</Text>}
        />
      ) : (
        <View style={styles.placeless}>
          <Text variant="caption" style={styles.words}>
            {userId ? 'From all over the country.' : 'Members see how far away everybody is.'}
          </Text>
          <Button
            kind="smallOutline"
            icon={userId ? 'map-pin' : undefined}
            label={userId ? 'Near me' : 'Sign in'}
            busy={market.isFinding}
            onPress={userId ? () => void market.find() : () => openSignIn()}
          />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  head: { gap: ROW_GAP, paddingBottom: ROW_GAP },
  placeless: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP, minHeight: 36 },
  words: { flex: 1 },
});
