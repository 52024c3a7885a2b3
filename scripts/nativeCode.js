const { withAppDelegate, withMainActivity, withMainApplication } = require('expo/config-plugins');

/** Code of our own, in a main file of a phone package: before a line that stands in it, or behind that. */
const putIn =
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
 * Android ends apps that rest, and begins them anew with the link or notice that first opened them, maybe days ago. The
 * one tapped now comes a moment later, while nobody listens yet: it takes the other's place.
 */
const openWhatIsTapped = putIn(withMainActivity, '    super.onCreate(null)\n  }\n', {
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
 * Left to itself, Android sends five requests at a time. A page asks for up to 18: on the slow line of a crowd the last
 * ones would be given up before they have left. And it sends them on a connection that has died in the phone's sleep, or
 * with the Wi-Fi, for a quarter of an hour: one that rested a minute is opened anew, and one that leaves a ping unanswered
 * for half a minute is given up. After 15 seconds already, pictures that still arrive on a slow line would be lost: the
 * answer queues behind them. Pictures and live lines ask here for a client too: with a cache of its own in the same folder,
 * each would leave files there that nobody ever removes.
 */
const askAtOnce = putIn(withMainApplication, '    loadReactNative(this)\n', {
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

/** When earphones come off, an Android phone leaves it to the app whether all around hear on: `player.tsx` stops it. */
const tellEarphonesOff = putIn(withMainApplication, '    super.onCreate()\n', {
  behind: `    val earphones = object : android.content.BroadcastReceiver() {
      override fun onReceive(context: android.content.Context, intent: android.content.Intent) {
        reactHost.currentReactContext?.emitDeviceEvent("earphonesOff")
      }
    }
    registerReceiver(earphones, android.content.IntentFilter(android.media.AudioManager.ACTION_AUDIO_BECOMING_NOISY))
`,
});

/**
 * An answer under a notice starts an ended app behind the locked screen of an iPhone, which halts it again before it is up:
 * the answer would go out hours later, or never. Asked, it waits for up to half a minute.
 */
const startUnseen = [
  putIn(withAppDelegate, '  var window: UIWindow?\n', {
    behind: '  var unseenStart = UIBackgroundTaskIdentifier.invalid\n',
  }),
  putIn(withAppDelegate, '    let delegate = ReactNativeDelegate()\n', {
    before: `    if application.applicationState == .background {
      unseenStart = application.beginBackgroundTask { application.endBackgroundTask(self.unseenStart) }
    }
`,
  }),
];

/**
 * The bar of Android's three buttons takes the colour that the app has when it opens. Left to the libraries, it learns a
 * moment too late that it is a dark one: on a phone that isn't, a white bar stood below every screen.
 */
const openDark = putIn(withMainApplication, '    loadReactNative(this)\n', {
  behind: `    androidx.appcompat.app.AppCompatDelegate.setDefaultNightMode(androidx.appcompat.app.AppCompatDelegate.MODE_NIGHT_YES)
`,
});

module.exports = [openWhatIsTapped, askAtOnce, tellEarphonesOff, openDark, ...startUnseen];
