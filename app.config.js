const { existsSync, readFileSync } = require('node:fs');
const { join } = require('node:path');
const { withInfoPlist } = require('expo/config-plugins');

const file = join(__dirname, 'settings.json');

/** expo-task-manager declares that the app works in the background. It only hears messages there. */
const onlyMessages = (config) =>
  withInfoPlist(config, (info) => {
    info.modResults.UIBackgroundModes = ['remote-notification'];
    return info;
  });

/** Phones carry their settings inside. The browser reads them beside its page: scripts/build.mjs leaves them out there. */
module.exports = ({ config }) => {
  const settings =
    !process.env.TIRO_BROWSER_BUILD && existsSync(file)
      ? JSON.parse(readFileSync(file, 'utf8'))
      : undefined;
  // Google and Facebook send the user back to these addresses.
  const providers = [
    config.android.package,
    settings?.facebookClientId && `fb${settings.facebookClientId}`,
  ];
  return {
    ...config,
    plugins: [...config.plugins, onlyMessages],
    scheme: [config.scheme, ...providers.filter(Boolean)],
    extra: { ...config.extra, settings },
  };
};
