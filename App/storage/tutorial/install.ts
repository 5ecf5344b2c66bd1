import { getBundledFileUrl } from '../../platform/files/bundledFile';
import { copyAssets } from '../../platform/files/Utils';
import { AppConfig } from '../../shell/store/Config';
import { Database } from '../Database';
import { DefaultLe, tutorialAssets } from './DefaultLe';
import { type MediaName, media } from './media';
import { mediaUrl } from './steps';

const assetPaths: Partial<Record<MediaName, string>> = tutorialAssets;

function urlOf(name: MediaName) {
  const path = assetPaths[name];
  return path ? AppConfig.assetUrl + path : mediaUrl(name);
}

/**
 * Set while the tutorial is being installed, so that a second call doesn't install it twice. The app calls
 * `installTutorial` when it starts, and also when the user opens the tutorial.
 */
let installing: Promise<void> | undefined;

/**
 * Installs the tutorial as a downloaded lesson, and replaces an older version of it. If this fails, the next start of
 * the app tries again. Import this file dynamically, because the first page must not wait for the tutorial's text and
 * media.
 */
export function installTutorial() {
  installing ??= install().finally(() => {
    installing = undefined;
  });
  return installing;
}

async function install() {
  const names = Object.keys(media) as MediaName[];
  await copyAssets(
    await Promise.all(
      names.map(async (name) => ({
        address: urlOf(name),
        source: await getBundledFileUrl(media[name]),
      })),
    ),
  );
  const flags = { isDownloaded: true, downloadSize: 1, isCurrentlyDownloading: false };
  for (const le of Object.values(DefaultLe)) {
    Database.updateEntity('OfflineLE', Database.newOfflineLE(le, flags));
  }
}
