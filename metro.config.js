const { createHash } = require('node:crypto');
const { readdirSync } = require('node:fs');
const { join } = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);

// The app shows the address too, and only variables with this prefix get into its code.
process.env.EXPO_PUBLIC_CONTACT_EMAIL = process.env.CONTACT_EMAIL ?? '';

// The bundler writes the settings into the code it keeps: other settings make other code.
const settings = Object.entries(process.env)
  .filter(([name]) => name.startsWith('EXPO_PUBLIC_'))
  .sort();
config.cacheVersion = createHash('sha1').update(JSON.stringify(settings)).digest('hex');

// The reader of ticket codes: a file of its own, fetched when a scanner opens.
config.resolver.assetExts.push('wasm');

// What a browser never runs, but packages bring along.
const LIST = '@shopify/flash-list';
const UNUSED = [
  { from: /flash-list[\\/]src[\\/]index\.ts$/, names: /^\.\/(benchmark\/|AnimatedFlashList$)/ },
  { from: /flash-list[\\/]src/, names: /\/(MasonryLayoutManager|StickyHeaders)$/ },
  { from: /react-native-web[\\/].*[\\/]Animated\.js$/, names: /\/Animated(Flat|Section)List$/ },
  { from: /@supabase[\\/]storage-js/, names: /^iceberg-js$/ },
  { from: /@supabase[\\/]auth-js/, names: /\/web3\/ethereum$/ },
  // Ready-made ways in and out, and whether two packages suit each other.
  {
    from: /reanimated[\\/].*[\\/]layoutReanimation[\\/]index\.js$/,
    names: /\/default(Animations|Transitions)\//,
  },
  { from: /reanimated[\\/]lib[\\/]module[\\/]index\.js$/, names: /\/screenTransition\// },
  // The toolkit's loader of later code would replace our own (`src/app/laterCode.web.ts`).
  { from: /node_modules[\\/]expo[\\/]/, names: /\/Expo\.fx$/, released: true },
  { from: /react-native-reanimated[\\/]/, names: /validate-worklets-version$/, released: true },
  { from: /react-native-web[\\/].*[\\/]StyleSheet[\\/]index\.js$/, names: /^\.\/validate$/, released: true },
];
// What a browser does by itself, or needs less of.
const OURS = [
  { from: /./, names: /^react-native-safe-area-context$/, file: './src/ui/standIns/edges.web.ts' },
  { from: /flash-list[\\/]src/, names: /exports\/Animated$/, file: './src/ui/standIns/listMotion.web.ts' },
  { from: /react-native-web[\\/]/, names: /\/normalizeColor$/, file: './src/ui/standIns/plainColour.web.ts' },
  { from: /react-native-web[\\/]/, names: /\/prefixStyles$/, file: './src/ui/standIns/prefixed.web.ts' },
  {
    from: /[\\/]PanResponder[\\/]/,
    names: /\/InteractionManager$/,
    file: './src/ui/standIns/dragHandles.web.ts',
  },
  { from: /aac-encoder/, names: /^mediabunny$/, file: './src/device/video/converterHere.web.ts' },
];
config.resolver.resolveRequest = (context, name, platform) => {
  if (platform !== 'web') return context.resolveRequest(context, name, platform);
  // Its compiled form takes the whole toolkit along, its sources what they use.
  if (name === LIST) return { type: 'sourceFile', filePath: require.resolve(`${LIST}/src/index.ts`) };
  const isMeant = (one) => one.from.test(context.originModulePath) && one.names.test(name);
  if (UNUSED.some((one) => isMeant(one) && !(one.released && context.dev))) return { type: 'empty' };
  const ours = OURS.find(isMeant);
  if (ours) return { type: 'sourceFile', filePath: require.resolve(ours.file) };
  return context.resolveRequest(context, name, platform);
};

// In a browser a module runs when it is first used, not all of them before the first screen.
config.transformer.getTransformOptions = async (_, { platform }) => ({
  transform: { experimentalImportSupport: true, inlineRequires: platform === 'web' },
});

/**
 * The bundler writes modules in the order of their ids. gzip finds repetitions only within 32 KB, so similar modules stand
 * together: components first, each group by path. Saves 7 KB of the first screen's code.
 */
const sources = readdirSync(join(__dirname, 'src'), { recursive: true })
  .filter((name) => /\.tsx?$/.test(name))
  .map((name) => join(__dirname, 'src', name));
const isComponent = (path) => path.endsWith('.tsx');
sources.sort((a, b) => isComponent(b) - isComponent(a) || (a < b ? -1 : 1));
config.serializer.createModuleIdFactory = () => {
  const ids = new Map(sources.map((path, index) => [path, index]));
  return (path) => {
    if (!ids.has(path)) ids.set(path, ids.size);
    return ids.get(path);
  };
};

config.transformer.minifierPath = require.resolve('./scripts/minifier');

// Coins are bought on a page below the web origin, for which the local backend has a stand-in.
config.server.enhanceMiddleware = (serve) => (request, response, next) => {
  if (!request.url.startsWith('/buy-coins')) return serve(request, response, next);
  response.writeHead(302, { location: process.env.EXPO_PUBLIC_BACKEND_URL + request.url }).end();
};

module.exports = config;
