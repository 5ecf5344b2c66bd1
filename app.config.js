const { existsSync, readFileSync } = require('node:fs');
const { join } = require('node:path');

const file = join(__dirname, 'settings.json');

/** Phones carry their settings inside. The browser reads them beside its page: scripts/build.mjs leaves them out there. */
module.exports = ({ config }) => ({
  ...config,
  extra: {
    ...config.extra,
    settings:
      !process.env.TIRO_BROWSER_BUILD && existsSync(file)
        ? JSON.parse(readFileSync(file, 'utf8'))
        : undefined,
  },
});
