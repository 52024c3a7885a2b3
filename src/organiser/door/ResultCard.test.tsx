/*
 * Renders the result card with a simulated bottom inset of 48 and checks the padding that results.
 */
import { screen } from '@testing-library/react-native';
import { StyleSheet } from 'react-native';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { renderInApp } from '../../ui/testing';
import { ResultCard } from './ResultCard';

test('keeps "Scan Next" above the Android navigation bar', async () => {
  const result = { ok: true, msg: 'Welcome to the Yolv!', username: 'thandi.m' };
  await renderInApp(
    <SafeAreaInsetsContext value={{ top: 24, right: 0, bottom: 48, left: 0 }}>
      <ResultCard result={result} onDismiss={() => {}} />
    </SafeAreaInsetsContext>,
  );
  // The style is a nested array, so it is flattened first. Exactly 48 would fail: the card must
  // add a gap.
  expect(
    StyleSheet.flatten(screen.UNSAFE_getAllByProps({ role: 'alert' })[0].props.style).paddingBottom,
  ).toBeGreaterThan(48);
});
