import { execFileSync } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import appConfig from '../app.config.js';
import { dependencies } from '../package.json';
import { parseLink } from '../src/shell/links/parseLink';
import { addAppLinks } from './appLinks';

const ROOT = join(__dirname, '..');
const PERMISSION = /android:name="android\.permission\.(\w+)"/g;

interface Permission {
  $: Record<string, string>;
}

/** Returns the configuration of the native projects without writing them. */
function readNativeConfig() {
  const output = execFileSync(
    process.execPath,
    [join(ROOT, 'node_modules/expo/bin/cli'), 'config', '--type', 'introspect', '--json'],
    {
      cwd: ROOT,
      stdio: 'pipe',
      env: {
        ...process.env,
        CI: '1',
        EXPO_OFFLINE: '1',
        EXPO_NO_TELEMETRY: '1',
        EXPO_PUBLIC_APP_WEB_URL: 'https://zuzez.example',
      },
    },
  );
  const { android, ios } = JSON.parse(output.toString())._internal.modResults;
  const { infoPlist: plist, entitlements, podfileProperties: pods } = ios;
  return { manifest: android.manifest.manifest, plist, entitlements, pods };
}
const { manifest, plist, entitlements, pods } = readNativeConfig();

/** Permissions that libraries request: the build adds them to the app's own. */
const libraryPermissions = Object.keys(dependencies).flatMap((name) => {
  const file = join(ROOT, 'node_modules', name, 'android/src/main/AndroidManifest.xml');
  return existsSync(file)
    ? [...readFileSync(file, 'utf8').matchAll(PERMISSION)].map(([, permission]) => permission)
    : [];
});

test('requests only the permissions that the app needs', () => {
  const ownPermissions: Permission[] = manifest['uses-permission'];
  const permissionName = ({ $ }: Permission) => $['android:name'].replace('android.permission.', '');
  const refused = ownPermissions.filter(({ $ }) => $['tools:node'] === 'remove').map(permissionName);
  const requestedPermissions = new Set([...ownPermissions.map(permissionName), ...libraryPermissions]);
  for (const name of refused) requestedPermissions.delete(name);
  expect([...requestedPermissions].sort()).toEqual([
    'ACCESS_COARSE_LOCATION',
    'ACCESS_FINE_LOCATION',
    'ACCESS_NETWORK_STATE',
    'CAMERA',
    'FOREGROUND_SERVICE',
    'FOREGROUND_SERVICE_MEDIA_PLAYBACK',
    'INTERNET',
    'POST_NOTIFICATIONS',
    'READ_CALENDAR',
    'USE_BIOMETRIC',
    'USE_FINGERPRINT',
    'VIBRATE',
    'WRITE_CALENDAR',
    'WRITE_EXTERNAL_STORAGE',
  ]);
  // Otherwise the store hides the app from devices without these features.
  expect(manifest['uses-feature'].map(({ $ }: Permission) => Object.values($))).toEqual([
    ['android.hardware.camera', 'false'],
    ['android.hardware.camera.autofocus', 'false'],
  ]);
  const reasons = Object.entries(plist).filter(([name]) => name.endsWith('UsageDescription'));
  expect(reasons.map(([name]) => name).sort()).toEqual([
    'NSCalendarsFullAccessUsageDescription',
    'NSCalendarsUsageDescription',
    'NSCameraUsageDescription',
    'NSFaceIDUsageDescription',
    'NSLocationWhenInUseUsageDescription',
    'NSMicrophoneUsageDescription',
    'NSMotionUsageDescription',
    'NSPhotoLibraryAddUsageDescription',
    'NSPhotoLibraryUsageDescription',
    'NSRemindersFullAccessUsageDescription',
    'NSRemindersUsageDescription',
  ]);
  expect(reasons.filter(([, text]) => !/^(Dav Orozo|Shows) /.test(String(text)))).toEqual([]);
  expect(plist.UIBackgroundModes).toEqual(['audio']);
});

test('builds iOS libraries from source to include their privacy manifests', () => {
  expect(pods.EXPO_USE_PRECOMPILED_MODULES).toBe('false');
});

const MAIN_FILES = {
  mainActivity: ['android', 'android/app/src/main/java/com/helloworld/MainActivity.kt'],
  mainApplication: ['android', 'android/app/src/main/java/com/helloworld/MainApplication.kt'],
  appDelegate: ['ios', 'ios/HelloWorld/AppDelegate.swift'],
};

/** Returns the changes that this project's config plugins make to the native projects. */
function ownNativeChanges() {
  const plugins = appConfig({ config: { ios: {}, android: {} } }).plugins.filter(
    (plugin: unknown) => typeof plugin === 'function',
  );
  return plugins.reduce((config: object, plugin: (config: object) => object) => plugin(config), {}).mods;
}

/** Returns a main file of a native project as it is built. */
async function mainFile(name: keyof typeof MAIN_FILES) {
  const [system, filePath] = MAIN_FILES[name];
  const template = execFileSync('tar', [
    '-xzOf',
    join(ROOT, 'node_modules/expo/template.tgz'),
    `package/${filePath}`,
  ]);
  const { modResults } = await ownNativeChanges()[system][name]({
    modRequest: {},
    modResults: { contents: template.toString() },
  });
  return modResults.contents;
}

test('Android: restarts with the latest link, not the original one', async () => {
  expect(await mainFile('mainActivity')).toMatch(
    /if \(isOld\) intent = [\w.]+Intent\(\)\n +super\.onCreate.+onNewIntent\(.+setIntent\(intent\)/s,
  );
});

test('Android: sends more parallel requests, drops dead connections and reports unplugged headphones', async () => {
  expect(await mainFile('mainApplication')).toMatch(
    /super\.onCreate\(\)\n.+emitDeviceEvent\("earphonesOff"\).+AUDIO_BECOMING_NOISY\)\)\n.+setOkHttpClientFactory\(.+maxRequestsPerHost = 20.+pingInterval\(30,.+elapsedRealtime\(\).+evictAll\(\).+\)\n +loadReactNative\(this\)/s,
  );
});

test('Android: draws a dark navigation bar in light mode', async () => {
  expect(await mainFile('mainApplication')).toMatch(
    / {4}[\w.]+\.setDefaultNightMode\([\w.]+MODE_NIGHT_YES\)\n/,
  );
});

test('Android: uses one cache for all requests', async () => {
  expect(await mainFile('mainApplication')).toMatch(
    /val (\w+) = okhttp3\.Cache\(.+setOkHttpClientFactory\(.+createClientBuilder\(\)\n +\.cache\(\1\)\n/s,
  );
});

test('iOS: sends a reply to a notification from the background', async () => {
  expect(await mainFile('appDelegate')).toMatch(
    /var (\w+) = UIBackground.+didFinishLaunching.+== \.background \{\n +\1 = application\.beginBackgroundTask \{ application\.endBackgroundTask\(self\.\1\) \}\n +\}\n +let delegate/s,
  );
});

test("iOS 27.1: doesn't crash when a photo is picked", () => {
  const picker = readFileSync(join(ROOT, 'node_modules/expo-image-picker/ios/MediaHandler.swift'), 'utf8');
  // expo-image-picker before 58.0.5 loads a Live Photo for every picture, which crashes the app on iOS 27.1.
  expect(picker).not.toMatch(/^(?! *\/\/).*canLoadObject\(ofClass: PHLivePhoto/m);
});

test('keeps a page visible when the app is left right after opening it', () => {
  const animated = join(ROOT, 'node_modules/react-native-reanimated/Common/cpp/reanimated/Fabric/updates');
  // react-native-reanimated before 4.5.3 discarded finished animation values after a while: the next render
  // hid the page again.
  expect(readFileSync(join(animated, 'AnimatedPropsRegistry.cpp'), 'utf8')).not.toContain('OlderThan');
});

test('Android: moves the input back when the keyboard closes for a dialog', () => {
  const library = join(ROOT, 'node_modules/react-native-keyboard-controller/android/src/main/java');
  const listener = join(library, 'com/reactnativekeyboardcontroller/listeners/KeyboardAnimationCallback.kt');
  // react-native-keyboard-controller before 1.21.12 only followed keyboard animations, and Android can close
  // the keyboard without an animation.
  expect(readFileSync(listener, 'utf8')).toContain('prevKeyboardHeight != newHeight');
});

test('uploads `.env` but no other ignored file to the build service', () => {
  const rules = (file: string) =>
    readFileSync(join(ROOT, file), 'utf8')
      .split('\n')
      .filter((line) => /^[^#]/.test(line));
  expect(rules('.easignore')).toEqual(rules('.gitignore').filter((line) => line !== '.env'));
});

test('links site and app to each other for app links', () => {
  const folder = mkdtempSync(join(tmpdir(), 'links-'));
  addAppLinks(folder, { APPLE_TEAM_ID: 'ABCDE12345', ANDROID_FINGERPRINTS: 'AA:01, BB:02,' });
  const read = (name: string) => JSON.parse(readFileSync(join(folder, '.well-known', name), 'utf8'));
  const { applinks, webcredentials } = read('apple-app-site-association');
  const [apple] = applinks.details;
  const [android] = read('assetlinks.json');
  rmSync(folder, { recursive: true });

  expect(apple.appIDs).toEqual([`ABCDE12345.${plist.CFBundleURLTypes[0].CFBundleURLSchemes[1]}`]);
  expect(android.target.sha256_cert_fingerprints).toEqual(['AA:01', 'BB:02']);
  expect(entitlements['com.apple.developer.associated-domains']).toEqual([
    'applinks:zuzez.example',
    'webcredentials:zuzez.example',
    'applinks:www.zuzez.example',
    'webcredentials:www.zuzez.example',
  ]);
  expect(webcredentials.apps).toEqual(apple.appIDs);

  const filter = manifest.application[0].activity[0]['intent-filter'].find(
    (one: Permission) => one.$?.['android:autoVerify'],
  );
  const opens = (path: string) =>
    filter.data.some(
      ({ $ }: Permission) =>
        $['android:host'] === 'zuzez.example' &&
        (path === $['android:path'] || ($['android:pathPrefix'] && path.startsWith($['android:pathPrefix']))),
    );
  const isNamed = (path: string) =>
    apple.components.some((one: { '/': string }) =>
      one['/'].endsWith('*') ? path.startsWith(one['/'].slice(0, -1)) : path === one['/'],
    );
  const paths = [
    '/event/1',
    '/og-meta/event/1',
    '/profile/thandi',
    '/reel/1',
    '/join',
    '/?event=1',
    '/?reel=1',
  ];
  const outside = ['/privacy.html', '/terms.html', '/mail', '/store/mama', '/buy-coins', '/robots.txt'];
  for (const path of paths) {
    const [place] = path.split('?');
    expect([path, opens(place), isNamed(place), !!parseLink(`https://zuzez.example${path}`)]).toEqual([
      path,
      true,
      true,
      true,
    ]);
  }
  for (const path of outside) expect([path, opens(path), isNamed(path)]).toEqual([path, false, false]);
});
