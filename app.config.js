const { existsSync, readFileSync } = require('node:fs');
const { join } = require('node:path');
const {
  AndroidConfig,
  withAndroidManifest,
  withAndroidStyles,
  withInfoPlist,
  withMainActivity,
} = require('expo/config-plugins');

const settingsFile = join(__dirname, 'settings.json');
/** File of the Firebase project that sends push messages to Android. Without it, Android gets no push messages. */
const firebaseFile = join(__dirname, 'google-services.json');

/** iOS: removes the background modes that expo-task-manager adds, except for the one that receives push messages. */
const onlyPushInBackground = (config) =>
  withInfoPlist(config, (info) => {
    info.modResults.UIBackgroundModes = ['remote-notification'];
    return info;
  });

/** Turns off Android's dark mode. The app has only light pages, on which some texts would become white. */
const alwaysLight = (config) =>
  withAndroidStyles(config, (styles) => {
    const theme = styles.modResults.resources.style.find(({ $ }) => $.name === 'AppTheme');
    theme.$.parent = 'Theme.AppCompat.Light.NoActionBar';
    const $ = { name: 'android:forceDarkAllowed', 'tools:targetApi': '29' };
    theme.item.push({ $, _: 'false' });
    return styles;
  });

/**
 * Turns off right-to-left layouts. Otherwise, if the phone's language is Arabic, Android would mirror the app, but not
 * its maps with their pins.
 */
const leftToRight = (config) =>
  withAndroidManifest(config, (manifest) => {
    const { $ } = AndroidConfig.Manifest.getMainApplicationOrThrow(manifest.modResults);
    $['android:supportsRtl'] = 'false';
    return manifest;
  });

/**
 * Declares the camera as optional. Otherwise, because the app has the permission for the camera, tablets without one
 * could not install the app.
 */
const cameraNotRequired = (config) =>
  withAndroidManifest(config, (manifest) => {
    manifest.modResults.manifest['uses-feature'] = ['camera', 'camera.autofocus'].map((name) => ({
      $: { 'android:name': `android.hardware.${name}`, 'android:required': 'false' },
    }));
    return manifest;
  });

const LINK_HANDLING_CODE = `    val isBack = (intent.flags and android.content.Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0
    if (isBack || savedInstanceState != null) intent = android.content.Intent()
    addOnNewIntentListener { intent = it }
`;
/**
 * Adds code to the Android app that corrects in two cases with which link the app starts:
 * - If Android has ended the app and the user returns to it, Android again reports the link or push message that first
 *   started the app. The code removes it.
 * - A link that arrives while the app is still starting would be lost. The code puts it in place of the first link.
 */
const ignoreOldLinks = (config) =>
  withMainActivity(config, ({ modResults, ...rest }) => {
    const contents = modResults.contents
      .replace(LINK_HANDLING_CODE, '')
      .replace(/^ *super\.onCreate\(/m, (start) => LINK_HANDLING_CODE + start);
    return { ...rest, modResults: { ...modResults, contents } };
  });

/**
 * Builds for phones contain the content of settings.json. The browser build doesn't: it loads the file from its server
 * at each start.
 */
module.exports = ({ config }) => {
  const settings =
    !process.env.TIRO_BROWSER_BUILD && existsSync(settingsFile)
      ? JSON.parse(readFileSync(settingsFile, 'utf8'))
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
