const { createHash } = require('node:crypto');
const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);

// The bundler writes the settings into the code it keeps: other settings make other code.
const settings = Object.entries(process.env)
  .filter(([name]) => name.startsWith('EXPO_PUBLIC_'))
  .sort();
config.cacheVersion = createHash('sha1').update(JSON.stringify(settings)).digest('hex');

// What a browser never runs, but packages bring along.
const LIST = '@shopify/flash-list';
const UNUSED = [
  { from: /flash-list[\\/]src[\\/]index\.ts$/, names: /^\.\/benchmark\// },
  { from: /react-native-web[\\/].*[\\/]Animated\.js$/, names: /\/Animated(Flat|Section)List$/ },
];
config.resolver.resolveRequest = (context, name, platform) => {
  if (platform === 'web') {
    // Its compiled form takes the whole toolkit along, its sources what they use.
    if (name === LIST) return { type: 'sourceFile', filePath: require.resolve(`${LIST}/src/index.ts`) };
    const from = context.originModulePath;
    if (UNUSED.some((one) => one.from.test(from) && one.names.test(name))) return { type: 'empty' };
  }
  return context.resolveRequest(context, name, platform);
};

module.exports = config;
