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
/** Of the Firebase project that sends messages to Android. */
const firebase = join(__dirname, 'google-services.json');

/** expo-task-manager declares that the app works in the background. It only hears messages there. */
const onlyMessages = (config) =>
  withInfoPlist(config, (info) => {
    info.modResults.UIBackgroundModes = ['remote-notification'];
    return info;
  });

/** All pages are light: on a dark system Android would write white on white, and some phones darken what is light. */
const alwaysLight = (config) =>
  withAndroidStyles(config, (styles) => {
    const theme = styles.modResults.resources.style.find(({ $ }) => $.name === 'AppTheme');
    theme.$.parent = 'Theme.AppCompat.Light.NoActionBar';
    const $ = { name: 'android:forceDarkAllowed', 'tools:targetApi': '29' };
    theme.item.push({ $, _: 'false' });
    return styles;
  });

/** The app is English. On a phone in Arabic all would be mirrored, but not the pictures, nor the places on them. */
const leftToRight = (config) =>
  withAndroidManifest(config, (manifest) => {
    const { $ } = AndroidConfig.Manifest.getMainApplicationOrThrow(manifest.modResults);
    $['android:supportsRtl'] = 'false';
    return manifest;
  });

/** Who may use a camera would need one, and the store would keep the app from school tablets without. */
const alsoWithoutCamera = (config) =>
  withAndroidManifest(config, (manifest) => {
    manifest.modResults.manifest['uses-feature'] = ['camera', 'camera.autofocus'].map((name) => ({
      $: { 'android:name': `android.hardware.${name}`, 'android:required': 'false' },
    }));
    return manifest;
  });

const FORGET_OLD_LINK = `    val isBack = (intent.flags and android.content.Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0
    if (isBack || savedInstanceState != null) intent = android.content.Intent()
    addOnNewIntentListener { intent = it }
`;
/**
 * To who comes back after it had ended the app, Android hands the link or message again that once launched it. A link
 * that is pressed instead arrives while the app starts, and would not be heard.
 */
const onlyNewLinks = (config) =>
  withMainActivity(config, ({ modResults, ...rest }) => {
    const contents = modResults.contents
      .replace(FORGET_OLD_LINK, '')
      .replace(/^ *super\.onCreate\(/m, (start) => FORGET_OLD_LINK + start);
    return { ...rest, modResults: { ...modResults, contents } };
  });

/** Phones carry their settings inside. The browser reads them beside its page: scripts/build.ts leaves them out there. */
module.exports = ({ config }) => {
  const settings =
    !process.env.TIRO_BROWSER_BUILD && existsSync(file)
      ? JSON.parse(readFileSync(file, 'utf8'))
      : undefined;
  // Google and Facebook send the user back to these addresses; iOS need not know them.
  const facebook = settings?.facebookClientId;
  const scheme = [config.android.package, ...(facebook ? [`fb${facebook}`] : [])];
  return {
    ...config,
    plugins: [
      ...config.plugins,
      onlyMessages,
      alwaysLight,
      leftToRight,
      alsoWithoutCamera,
      onlyNewLinks,
    ],
    android: {
      ...config.android,
      scheme,
      googleServicesFile: existsSync(firebase) ? firebase : undefined,
    },
    extra: { ...config.extra, settings },
  };
};
