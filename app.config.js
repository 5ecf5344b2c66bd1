const { existsSync, readFileSync } = require('node:fs');
const { join } = require('node:path');
const {
  AndroidConfig,
  withAndroidManifest,
  withAndroidStyles,
  withInfoPlist,
  withMainActivity,
} = require('expo/config-plugins');

const file = join(__dirname, 'settings.json');
/** From the Firebase project that sends push messages to Android. Without this file, Android gets none. */
const firebaseFile = join(__dirname, 'google-services.json');

/** iOS: removes the other background modes that expo-task-manager adds. The app only receives push messages there. */
const onlyPushInBackground = (config) =>
  withInfoPlist(config, (info) => {
    info.modResults.UIBackgroundModes = ['remote-notification'];
    return info;
  });

/** Turns off Android's dark mode, because the app has only light pages: some texts would become white on white. */
const alwaysLight = (config) =>
  withAndroidStyles(config, (styles) => {
    const theme = styles.modResults.resources.style.find(({ $ }) => $.name === 'AppTheme');
    theme.$.parent = 'Theme.AppCompat.Light.NoActionBar';
    const $ = { name: 'android:forceDarkAllowed', 'tools:targetApi': '29' };
    theme.item.push({ $, _: 'false' });
    return styles;
  });

/** Without this, Android mirrors the app if the phone's language is Arabic, but not the maps and the pins on them. */
const leftToRight = (config) =>
  withAndroidManifest(config, (manifest) => {
    const { $ } = AndroidConfig.Manifest.getMainApplicationOrThrow(manifest.modResults);
    $['android:supportsRtl'] = 'false';
    return manifest;
  });

/**
 * Otherwise the permission for the camera implies that one is required, and tablets without it can't install the app.
 */
const cameraNotRequired = (config) =>
  withAndroidManifest(config, (manifest) => {
    manifest.modResults.manifest['uses-feature'] = ['camera', 'camera.autofocus'].map((name) => ({
      $: { 'android:name': `android.hardware.${name}`, 'android:required': 'false' },
    }));
    return manifest;
  });

const HANDLE_LINKS = `    val isBack = (intent.flags and android.content.Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0
    if (isBack || savedInstanceState != null) intent = android.content.Intent()
    addOnNewIntentListener { intent = it }
`;
/**
 * Changes two things in how Android hands links to the app. When a user comes back to the app after Android has ended
 * it, the link or push message that started it the first time is ignored. And a link that arrives while the app is
 * still starting replaces the first one, since it would otherwise be lost.
 */
const ignoreOldLinks = (config) =>
  withMainActivity(config, ({ modResults, ...rest }) => {
    const contents = modResults.contents
      .replace(HANDLE_LINKS, '')
      .replace(/^ *super\.onCreate\(/m, (start) => HANDLE_LINKS + start);
    return { ...rest, modResults: { ...modResults, contents } };
  });

/**
 * Builds for phones contain settings.json. The browser build doesn't: it loads that file from its server at each start.
 */
module.exports = ({ config }) => {
  const settings =
    !process.env.TIRO_BROWSER_BUILD && existsSync(file)
      ? JSON.parse(readFileSync(file, 'utf8'))
      : undefined;
  // After a sign-in, Google and Facebook return to the app with these URL schemes. On iOS, they need not be registered.
  const facebook = settings?.facebookClientId;
  const scheme = [config.android.package, ...(facebook ? [`fb${facebook}`] : [])];
  return {
    ...config,
    plugins: [
      ...config.plugins,
      onlyPushInBackground,
      alwaysLight,
      leftToRight,
      cameraNotRequired,
      ignoreOldLinks,
    ],
    android: {
      ...config.android,
      scheme,
      googleServicesFile: existsSync(firebaseFile) ? firebaseFile : undefined,
    },
    extra: { ...config.extra, settings },
  };
};
