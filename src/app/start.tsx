import { registerRootComponent } from 'expo';
import { useEffect, useState } from 'react';
import { ActivityIndicator, StatusBar, StyleSheet, View } from 'react-native';
import { prefetchFirstPage } from '../shell/start/prewarmSections';
import { loadLineIcons, loadMaterialIcons } from '../ui/Icon';
import { App } from './App';

void prefetchFirstPage();

/** Maximum wait for the icon font before the app starts without icons. */
const FONT_TIMEOUT_MS = 3000;

function Start() {
  const [hasIcons, setHasIcons] = useState(false);
  useEffect(() => {
    const open = () => setHasIcons(true);
    const timer = setTimeout(open, FONT_TIMEOUT_MS);
    loadLineIcons().then(open, open);
    loadMaterialIcons().catch(() => {});
    return () => clearTimeout(timer);
  }, []);
  return hasIcons ? <App /> : <LoadingScreen />;
}

/** Shown before the theme is known, so its colors are fixed. */
function LoadingScreen() {
  return (
    <View style={styles.opening}>
      <StatusBar barStyle="light-content" />
      <ActivityIndicator size="large" color="#00f2ff" accessibilityLabel="Opening" />
    </View>
  );
}

const styles = StyleSheet.create({
  opening: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: '#0d1112' },
});

registerRootComponent(Start);
