const { existsSync } = require('node:fs');
const { join } = require('node:path');
const { withAndroidManifest, withPodfileProperties } = require('expo/config-plugins');
const nativeCode = require('./scripts/nativeCode');
const { pages, folders } = require('./src/shell/links/appPaths.json');

// `eas` reads this file without loading .env first.
const SETTINGS = join(__dirname, '.env');
if (existsSync(SETTINGS)) process.loadEnvFile(SETTINGS);

const { EXPO_PUBLIC_APP_WEB_URL, EAS_PROJECT_ID, EXPO_OWNER, GOOGLE_SERVICES_FILE } = process.env;

const origin = /^https:/.test(EXPO_PUBLIC_APP_WEB_URL ?? '') ? new URL(EXPO_PUBLIC_APP_WEB_URL).origin : null;
const host = origin && new URL(origin).hostname.replace(/^www\./, '');
const hosts = host ? [host, `www.${host}`] : [];

const BACKGROUND = '#0d1112';
const LOGO = './assets/adaptive-icon.png';
const permission = (name) => `android.permission.${name}`;

/** Permissions that packages declare but the app doesn't use. */
const BLOCKED_PERMISSIONS = [
  ...['READ_EXTERNAL_STORAGE', 'READ_MEDIA_IMAGES', 'READ_MEDIA_VIDEO', 'READ_MEDIA_VISUAL_USER_SELECTED'],
  ...['SYSTEM_ALERT_WINDOW', 'ACTIVITY_RECOGNITION', 'ACCESS_WIFI_STATE', 'RECEIVE_BOOT_COMPLETED'],
  ...['RECORD_AUDIO', 'MODIFY_AUDIO_SETTINGS'],
];

/** Android 11 and later: apps can add pictures without the storage permission. */
const limitStoragePermission = (config) =>
  withAndroidManifest(config, (changed) => {
    for (const { $ } of changed.modResults.manifest['uses-permission'])
      if ($['android:name'] === permission('WRITE_EXTERNAL_STORAGE')) $['android:maxSdkVersion'] = '29';
    return changed;
  });

/** Google Play hides apps with the camera permission from devices without a camera or autofocus, unless both are optional. */
const makeCameraOptional = (config) =>
  withAndroidManifest(config, (changed) => {
    changed.modResults.manifest['uses-feature'] = ['camera', 'camera.autofocus'].map((name) => ({
      $: { 'android:name': `android.hardware.${name}`, 'android:required': 'false' },
    }));
    return changed;
  });

/**
 * Apple rejects apps whose image library has no privacy manifest (ITMS-91061), or that read the free disk space without a
 * declared reason (ITMS-91053). Libraries compiled from source include both; the precompiled frameworks don't.
 */
const buildLibraries = (config) =>
  withPodfileProperties(config, (changed) => {
    changed.modResults.EXPO_USE_PRECOMPILED_MODULES = 'false';
    return changed;
  });

// Libraries contain code that could access photos, motion data and reminders, so Apple requires these texts (ITMS-90683),
// although the app never asks for them.
const PHOTOS = 'Dav Orozo needs photo library access to upload event media.';
const MOTION = 'Dav Orozo feels when you shake your phone.';
const CALENDAR = 'Dav Orozo adds events to your calendar.';

const plugins = [
  [
    'expo-splash-screen',
    { image: './assets/splash.png', resizeMode: 'contain', backgroundColor: BACKGROUND },
  ],
  [
    'expo-camera',
    {
      cameraPermission: 'Dav Orozo needs camera access to scan tickets and post event photos.',
      microphonePermission: 'Dav Orozo uses the microphone for video recording.',
      recordAudioAndroid: false,
    },
  ],
  ['expo-notifications', { icon: './assets/notification-icon.png', color: '#00f2ff' }],
  [
    'expo-location',
    {
      locationWhenInUsePermission:
        "Shows what's on near you. People near you see roughly how far away you are; you can turn that off.",
      locationAlwaysPermission: false,
      locationAlwaysAndWhenInUsePermission: false,
      motionUsagePermission: MOTION,
    },
  ],
  // The system's picker gives access only to the selected files.
  ['expo-image-picker', { photosPermission: PHOTOS }],
  [
    'expo-media-library',
    {
      photosPermission: PHOTOS,
      savePhotosPermission: 'Dav Orozo saves pictures to your photo library.',
      granularPermissions: [],
    },
  ],
  ['expo-calendar', { calendarPermission: CALENDAR, remindersPermission: CALENDAR }],
  ['expo-local-authentication', { faceIDPermission: 'Dav Orozo uses Face ID to unlock the app.' }],
  // The accelerometer needs no permission.
  ['expo-sensors', { motionPermission: MOTION }],
  '@maplibre/maplibre-react-native',
  ['expo-audio', { enableBackgroundPlayback: false, recordAudioAndroid: false }],
  // Optional: reels continue to play behind the lock screen. No other sound plays in the background.
  ['expo-video', { supportsBackgroundPlayback: true }],
  'expo-font',
  'expo-secure-store',
  limitStoragePermission,
  makeCameraOptional,
  ...nativeCode,
  buildLibraries,
];

/** Lists data types that the backend stores, in Apple's terms. All are linked to the account, none is used for tracking. */
const collected = (purpose, kinds) =>
  kinds.map((kind) => ({
    NSPrivacyCollectedDataType: `NSPrivacyCollectedDataType${kind}`,
    NSPrivacyCollectedDataTypeLinked: true,
    NSPrivacyCollectedDataTypeTracking: false,
    NSPrivacyCollectedDataTypePurposes: [`NSPrivacyCollectedDataTypePurpose${purpose}`],
  }));

const privacyManifests = {
  NSPrivacyTracking: false,
  NSPrivacyTrackingDomains: [],
  NSPrivacyCollectedDataTypes: [
    ...collected('AppFunctionality', [
      ...['Name', 'EmailAddress', 'PhoneNumber', 'PhysicalAddress', 'UserID', 'DeviceID'],
      ...['PreciseLocation', 'CoarseLocation', 'SensitiveInfo', 'Contacts'],
      ...['PhotosorVideos', 'EmailsOrTextMessages', 'OtherUserContent', 'PurchaseHistory'],
      ...['CrashData', 'OtherDiagnosticData'],
      // Needs such as step-free access, under "Communities & needs".
      'Health',
      // Birthday, gender, languages.
      'OtherDataTypes',
    ]),
    ...collected('Analytics', ['ProductInteraction']),
    // The kinds of events that a user prefers.
    ...collected('ProductPersonalization', ['OtherUsageData']),
  ],
};

/** Links that open in the app. Other pages, such as the legal ones and the links in emails, stay in the browser. */
const links = {
  action: 'VIEW',
  autoVerify: true,
  data: hosts.flatMap((name) => [
    ...pages.map((path) => ({ scheme: 'https', host: name, path })),
    ...folders.map((pathPrefix) => ({ scheme: 'https', host: name, pathPrefix })),
  ]),
  category: ['BROWSABLE', 'DEFAULT'],
};

/** iOS: the menu of the app's icon. `useHomeShortcuts` handles the selection. */
const shortcuts = (bundle) =>
  [
    ['search', 'Search Events', 'Search'],
    ['createreel', 'Create Reel', 'CaptureVideo'],
  ].map(([type, title, icon]) => ({
    UIApplicationShortcutItemType: `${bundle}.${type}`,
    UIApplicationShortcutItemTitle: title,
    UIApplicationShortcutItemIconType: `UIApplicationShortcutIconType${icon}`,
  }));

/** Adds permissions and the settings of this deployment to app.json. */
module.exports = ({ config }) => ({
  ...config,
  owner: EXPO_OWNER,
  ios: {
    ...config.ios,
    // The app uses only the system's HTTPS.
    config: { usesNonExemptEncryption: false },
    // Universal links, and passwords saved on the website.
    associatedDomains: hosts.flatMap((name) => [`applinks:${name}`, `webcredentials:${name}`]),
    privacyManifests,
    infoPlist: { UIApplicationShortcutItems: shortcuts(config.ios.bundleIdentifier) },
  },
  android: {
    ...config.android,
    // Android's themed icons use the logo's shape.
    adaptiveIcon: { foregroundImage: LOGO, monochromeImage: LOGO, backgroundColor: BACKGROUND },
    blockedPermissions: BLOCKED_PERMISSIONS.map(permission),
    googleServicesFile: GOOGLE_SERVICES_FILE,
    intentFilters: host ? [links] : [],
  },
  plugins,
  extra: {
    ...config.extra,
    ...(origin && { privacyPolicyUrl: `${origin}/privacy.html` }),
    ...(EAS_PROJECT_ID && { eas: { projectId: EAS_PROJECT_ID } }),
  },
});
