/*
 * Placeholder in the shape of a reel page, with five round buttons at the right, three lines of
 * text at the bottom and a loading bar.
 */
import { StyleSheet, View } from 'react-native';
import { GUTTER, ROW_GAP } from '../theme';
import { LoadingBar } from './page/LoadingBar';

/**
 * Screen readers get a single "Loading" status, as the grey shapes have no text of their own.
 */
export const ReelSkeleton = () => (
  <View role="status" aria-busy aria-label="Loading" style={styles.page}>
    <View style={styles.actions}>
      {[0, 1, 2, 3, 4].map((index) => (
        <View key={index} style={[styles.bone, styles.action]} />
      ))}
    </View>
    <View style={styles.text}>
      <View style={[styles.bone, { width: '40%' }]} />
      <View style={[styles.bone, { width: '70%' }]} />
      <View style={[styles.bone, { width: '55%' }]} />
    </View>
    <LoadingBar />
  </View>
);

/**
 * The text keeps 82 free on the right, which clears the buttons: they take up 18 + 36 = 54.
 */
const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: '#060809' },
  bone: { height: 14, borderRadius: 7, backgroundColor: 'rgba(255,255,255,0.09)' },
  actions: { position: 'absolute', right: 18, bottom: 44, gap: 24 },
  action: { width: 36, height: 36, borderRadius: 18 },
  text: { position: 'absolute', left: GUTTER, right: 82, bottom: 34, gap: ROW_GAP },
});
