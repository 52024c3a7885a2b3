const { withAppDelegate, withMainActivity, withMainApplication } = require('expo/config-plugins');

/** Inserts code before or after an existing line in a main file of a native project. */
const insertCode =
  (withFile, line, { before = '', behind = '' }) =>
  (config) =>
    withFile(config, (changed) => {
      const { contents } = changed.modResults;
      const whole = before + line + behind;
      if (contents.includes(whole)) return changed;
      if (!contents.includes(line)) throw new Error(`The package has no line any more that says ${line}`);
      changed.modResults.contents = contents.replace(line, () => whole);
      return changed;
    });

/**
 * Android restarts an ended app with the intent that first opened it, maybe days ago. The new intent arrives
 * a moment later, before anything listens, so it replaces the old one here.
 */
const replaceStaleIntent = insertCode(withMainActivity, '    super.onCreate(null)\n  }\n', {
  before: `    val isOld = savedInstanceState != null || (intent.flags and android.content.Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0
    if (isOld) intent = android.content.Intent()
`,
  behind: `
  override fun onNewIntent(intent: android.content.Intent) {
    setIntent(intent)
    super.onNewIntent(intent)
  }
`,
});

/**
 * Configures OkHttp for all requests:
 * - OkHttp sends only five requests per host at a time. A page sends up to 18; on a slow connection the last
 *   ones would time out before being sent.
 * - Dead connections would be reused for 15 minutes after sleep or a change of network. Idle ones are closed
 *   after a minute, and a missing pong closes them after 30 seconds. With 15 seconds, slow downloads would be
 *   aborted, because the pong queues behind them.
 * - Images and WebSockets create their clients here too, so all share one cache. Separate caches in the same
 *   folder would never delete each other's files.
 */
const configureHttpClient = insertCode(withMainApplication, '    loadReactNative(this)\n', {
  before: `    val answers = okhttp3.Cache(java.io.File(cacheDir, "http-cache"), 10L * 1024 * 1024)
    com.facebook.react.modules.network.OkHttpClientProvider.setOkHttpClientFactory(
      com.facebook.react.modules.network.OkHttpClientFactory {
        val lines = okhttp3.ConnectionPool(5, 1, java.util.concurrent.TimeUnit.MINUTES)
        var usedAt = 0L
        com.facebook.react.modules.network.OkHttpClientProvider.createClientBuilder()
          .cache(answers)
          .dispatcher(okhttp3.Dispatcher().apply { maxRequestsPerHost = 20 })
          .connectionPool(lines)
          .pingInterval(30, java.util.concurrent.TimeUnit.SECONDS)
          .addInterceptor { chain ->
            synchronized(lines) {
              // Unlike the pool's own clock, this one goes on while the phone sleeps.
              val now = android.os.SystemClock.elapsedRealtime()
              if (now - usedAt > 60_000) lines.evictAll()
              usedAt = now
            }
            chain.proceed(chain.request())
          }
          .build()
      }
    )
`,
});

/**
 * Android: notifies the app when headphones are disconnected, so that `player.tsx` pauses playback. The
 * system doesn't pause it.
 */
const reportHeadphonesOff = insertCode(withMainApplication, '    super.onCreate()\n', {
  behind: `    val earphones = object : android.content.BroadcastReceiver() {
      override fun onReceive(context: android.content.Context, intent: android.content.Intent) {
        reactHost.currentReactContext?.emitDeviceEvent("earphonesOff")
      }
    }
    registerReceiver(earphones, android.content.IntentFilter(android.media.AudioManager.ACTION_AUDIO_BECOMING_NOISY))
`,
});

/**
 * iOS starts an ended app in the background when the user replies to a notification, and suspends it before
 * the reply is sent. A background task gives the app up to 30 seconds.
 */
const extendBackgroundStart = [
  insertCode(withAppDelegate, '  var window: UIWindow?\n', {
    behind: '  var unseenStart = UIBackgroundTaskIdentifier.invalid\n',
  }),
  insertCode(withAppDelegate, '    let delegate = ReactNativeDelegate()\n', {
    before: `    if application.applicationState == .background {
      unseenStart = application.beginBackgroundTask { application.endBackgroundTask(self.unseenStart) }
    }
`,
  }),
];

/**
 * Android colours its three-button navigation bar by the theme at startup. The libraries set the dark theme
 * too late, which left a white bar on phones in light mode.
 */
const forceDarkMode = insertCode(withMainApplication, '    loadReactNative(this)\n', {
  behind: `    androidx.appcompat.app.AppCompatDelegate.setDefaultNightMode(androidx.appcompat.app.AppCompatDelegate.MODE_NIGHT_YES)
`,
});

module.exports = [
  replaceStaleIntent,
  configureHttpClient,
  reportHeadphonesOff,
  forceDarkMode,
  ...extendBackgroundStart,
];
