const { existsSync } = require('node:fs');
const { join } = require('node:path');
const { withAndroidManifest, withPodfileProperties } = require('expo/config-plugins');
const nativeCode = require('./scripts/nativeCode');
const { pages, folders } = require('./src/shell/links/appPaths.json');

// The build service's own command asks for the project's id without having read the settings.
const SETTINGS = join(__dirname, '.env');
if (existsSync(SETTINGS)) process.loadEnvFile(SETTINGS);

const { EXPO_PUBLIC_APP_WEB_URL, EAS_PROJECT_ID, EXPO_OWNER, GOOGLE_SERVICES_FILE } = process.env;

const origin = /^https:/.test(EXPO_PUBLIC_APP_WEB_URL ?? '') ? new URL(EXPO_PUBLIC_APP_WEB_URL).origin : null;
const host = origin && new URL(origin).hostname.replace(/^www\./, '');
const hosts = host ? [host, `www.${host}`] : [];

const GROUND = '#0d1112';
const MARK = './assets/adaptive-icon.png';
const permission = (name) => `android.permission.${name}`;

/** Packages would bring these along. Nothing in the app uses them. */
const NEVER = [
  ...['READ_EXTERNAL_STORAGE', 'READ_MEDIA_IMAGES', 'READ_MEDIA_VIDEO', 'READ_MEDIA_VISUAL_USER_SELECTED'],
  ...['SYSTEM_ALERT_WINDOW', 'ACTIVITY_RECOGNITION', 'ACCESS_WIFI_STATE', 'RECEIVE_BOOT_COMPLETED'],
  ...['RECORD_AUDIO', 'MODIFY_AUDIO_SETTINGS'],
];

/** Since Android 11 everybody may add a picture; before, only whoever may write all files. */
const askOldPhonesOnly = (config) =>
  withAndroidManifest(config, (changed) => {
    for (const { $ } of changed.modResults.manifest['uses-permission'])
      if ($['android:name'] === permission('WRITE_EXTERNAL_STORAGE')) $['android:maxSdkVersion'] = '29';
    return changed;
  });

/** Else Google's store hides an app that may use the camera from every device without one, or with one that can't focus. */
const needNoCamera = (config) =>
  withAndroidManifest(config, (changed) => {
    changed.modResults.manifest['uses-feature'] = ['camera', 'camera.autofocus'].map((name) => ({
      $: { 'android:name': `android.hardware.${name}`, 'android:required': 'false' },
    }));
    return changed;
  });

/**
 * Apple refuses an app whose picture loader brings no privacy manifest (ITMS-91061), or that looks at the free space without
 * a reason (ITMS-91053). Libraries built with the app bring both; the ready-made frameworks in their packages lack them.
 */
const buildLibraries = (config) =>
  withPodfileProperties(config, (changed) => {
    changed.modResults.EXPO_USE_PRECOMPILED_MODULES = 'false';
    return changed;
  });

// The app asks for no photos, motion or reminders, but libraries hold code that could: without a reason Apple refuses the
// package (ITMS-90683).
const PHOTOS = 'Dav Orozo needs photo library access to upload event media.';
const MOTION = 'Dav Orozo feels when you shake your phone.';
const CALENDAR = 'Dav Orozo adds events to your calendar.';

const plugins = [
  ['expo-splash-screen', { image: './assets/splash.png', resizeMode: 'contain', backgroundColor: GROUND }],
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
  // The system's own picker hands over what was chosen, and nothing else.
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
  // A shake is felt without the right to see how somebody moves about.
  ['expo-sensors', { motionPermission: MOTION }],
  '@maplibre/maplibre-react-native',
  ['expo-audio', { enableBackgroundPlayback: false, recordAudioAndroid: false }],
  // Reels go on behind a locked screen for whoever wants that; nothing else sounds in the background.
  ['expo-video', { supportsBackgroundPlayback: true }],
  'expo-font',
  'expo-secure-store',
  askOldPhonesOnly,
  needNoCamera,
  ...nativeCode,
  buildLibraries,
];

/** What the backend stores of people, in Apple's words. All of it belongs to an account, and nothing follows anybody. */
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
    // Which kinds of events suit somebody.
    ...collected('ProductPersonalization', ['OtherUsageData']),
  ],
};

/** Links that open in the app. Everything else of the site, the legal pages and links of mails too, stays in the browser. */
const links = {
  action: 'VIEW',
  autoVerify: true,
  data: hosts.flatMap((name) => [
    ...pages.map((path) => ({ scheme: 'https', host: name, path })),
    ...folders.map((pathPrefix) => ({ scheme: 'https', host: name, pathPrefix })),
  ]),
  category: ['BROWSABLE', 'DEFAULT'],
};

/** The menu of the app's icon on an iPhone; `useHomeShortcuts` follows it. */
const shortcuts = (bundle) =>
  [
    ['search', 'Search Events', 'Search'],
    ['createreel', 'Create Reel', 'CaptureVideo'],
  ].map(([type, title, icon]) => ({
    UIApplicationShortcutItemType: `${bundle}.${type}`,
    UIApplicationShortcutItemTitle: title,
    UIApplicationShortcutItemIconType: `UIApplicationShortcutIconType${icon}`,
  }));

/** The phone packages: what they may do, and what differs between deployments. */
module.exports = ({ config }) => ({
  ...config,
  owner: EXPO_OWNER,
  ios: {
    ...config.ios,
    // Nothing but the system's own https.
    config: { usesNonExemptEncryption: false },
    // The site's links, and the passwords that were kept there.
    associatedDomains: hosts.flatMap((name) => [`applinks:${name}`, `webcredentials:${name}`]),
    privacyManifests,
    infoPlist: { UIApplicationShortcutItems: shortcuts(config.ios.bundleIdentifier) },
  },
  android: {
    ...config.android,
    // Home screens of one colour take its shape.
    adaptiveIcon: { foregroundImage: MARK, monochromeImage: MARK, backgroundColor: GROUND },
    blockedPermissions: NEVER.map(permission),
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
