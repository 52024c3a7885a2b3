const { createHash } = require('node:crypto');
const { readdirSync } = require('node:fs');
const { join } = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);

// The app shows this address too, and Metro includes only variables with this prefix.
process.env.EXPO_PUBLIC_CONTACT_EMAIL = process.env.CONTACT_EMAIL ?? '';

// Metro inlines these settings into the modules it caches, so they are part of the cache key.
const settings = Object.entries(process.env)
  .filter(([name]) => name.startsWith('EXPO_PUBLIC_'))
  .sort();
config.cacheVersion = createHash('sha1').update(JSON.stringify(settings)).digest('hex');

// The QR code reader is a WebAssembly file, which is loaded when a scanner opens.
config.resolver.assetExts.push('wasm');

// Modules that packages import but the web app never runs. They are replaced by empty ones.
const LIST = '@shopify/flash-list';
const UNUSED = [
  { from: /flash-list[\\/]src[\\/]index\.ts$/, names: /^\.\/(benchmark\/|AnimatedFlashList$)/ },
  { from: /flash-list[\\/]src/, names: /\/(MasonryLayoutManager|StickyHeaders)$/ },
  { from: /react-native-web[\\/].*[\\/]Animated\.js$/, names: /\/Animated(Flat|Section)List$/ },
  { from: /@supabase[\\/]storage-js/, names: /^iceberg-js$/ },
  { from: /@supabase[\\/]auth-js/, names: /\/web3\/ethereum$/ },
  // Predefined enter and exit animations.
  {
    from: /reanimated[\\/].*[\\/]layoutReanimation[\\/]index\.js$/,
    names: /\/default(Animations|Transitions)\//,
  },
  { from: /reanimated[\\/]lib[\\/]module[\\/]index\.js$/, names: /\/screenTransition\// },
  // Expo's chunk loader would replace the app's own (`src/app/loadSharedChunk.web.ts`).
  { from: /node_modules[\\/]expo[\\/]/, names: /\/Expo\.fx$/, released: true },
  { from: /react-native-reanimated[\\/]/, names: /validate-worklets-version$/, released: true },
  { from: /react-native-web[\\/].*[\\/]StyleSheet[\\/]index\.js$/, names: /^\.\/validate$/, released: true },
];
// Smaller replacements for modules whose work browsers mostly do themselves.
const REPLACEMENTS = [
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
/** Whether to leave out what may fail after an upgrade of a package or the bundler (PLAIN_WEB in `.env`). */
const isPlain = process.env.PLAIN_WEB === 'true';
config.resolver.resolveRequest = (context, name, platform) => {
  if (platform !== 'web' || isPlain) return context.resolveRequest(context, name, platform);
  // The package's compiled form imports all of React Native, its sources only what they use.
  if (name === LIST) return { type: 'sourceFile', filePath: require.resolve(`${LIST}/src/index.ts`) };
  const matches = ({ from, names }) => from.test(context.originModulePath) && names.test(name);
  if (UNUSED.some((entry) => matches(entry) && !(entry.released && context.dev))) return { type: 'empty' };
  const replacement = REPLACEMENTS.find(matches);
  if (replacement) return { type: 'sourceFile', filePath: require.resolve(replacement.file) };
  return context.resolveRequest(context, name, platform);
};

// Web: run each module on first use instead of all of them before the first screen.
config.transformer.getTransformOptions = async (_, { platform }) => ({
  transform: { experimentalImportSupport: true, inlineRequires: platform === 'web' },
});

/**
 * Metro writes modules in the order of their ids. gzip finds repetitions only within 32 KB, so similar modules are grouped:
 * components first, each group sorted by path. Saves 7 KB of the initial bundle.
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

if (!isPlain) config.transformer.minifierPath = require.resolve('./scripts/minifier');

// The payment page for coins is below the web origin. The local backend serves a mock of it.
config.server.enhanceMiddleware = (serve) => (request, response, next) => {
  if (!request.url.startsWith('/buy-coins')) return serve(request, response, next);
  response.writeHead(302, { location: process.env.EXPO_PUBLIC_BACKEND_URL + request.url }).end();
};

module.exports = config;
