const { EXPO_PUBLIC_APP_WEB_URL, EAS_PROJECT_ID, EXPO_OWNER, GOOGLE_SERVICES_FILE } = process.env;

const origin = /^https:/.test(EXPO_PUBLIC_APP_WEB_URL ?? '') ? new URL(EXPO_PUBLIC_APP_WEB_URL).origin : null;
const host = origin && new URL(origin).hostname.replace(/^www\./, '');
const hosts = host ? [host, `www.${host}`] : [];

const appLinks = {
  action: 'VIEW',
  autoVerify: true,
  data: hosts.map((name) => ({ scheme: 'https', host: name })),
  category: ['BROWSABLE', 'DEFAULT'],
};

/** Lays what differs between deployments over app.json: the web origin and the accounts of the build. */
module.exports = ({ config }) => ({
  ...config,
  owner: EXPO_OWNER,
  ios: { ...config.ios, associatedDomains: hosts.map((name) => `applinks:${name}`) },
  android: {
    ...config.android,
    googleServicesFile: GOOGLE_SERVICES_FILE,
    intentFilters: host ? [appLinks] : [],
  },
  extra: {
    ...config.extra,
    ...(origin && { privacyPolicyUrl: `${origin}/privacy.html` }),
    ...(EAS_PROJECT_ID && { eas: { projectId: EAS_PROJECT_ID } }),
  },
});
