import { bundledFile } from '../../platform/files/bundledFile';
import { copyAssets } from '../../platform/files/Utils';
import { AppConfig } from '../../shell/store/Config';
import { Database } from '../Database';
import { assets, DefaultLe } from './DefaultLe';
import { type MediaName, media } from './media';
import { mediaAddress } from './steps';

const assetPaths: Partial<Record<MediaName, string>> = assets;

function addressOf(name: MediaName) {
  const path = assetPaths[name];
  return path ? AppConfig.assetUrl + path : mediaAddress(name);
}

/** Whoever opens the tutorial before the start gets to it asks for it, too. */
let installing: Promise<void> | undefined;

/**
 * Puts the tutorial on this device as a downloaded lesson, in place of an older one. Import this file only when it is
 * needed: the lesson and its media are no part of the first page. Fails as a whole; then try again at the next start.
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
        address: addressOf(name),
        source: await bundledFile(media[name]),
      })),
    ),
  );
  const flags = { isDownloaded: true, downloadSize: 1, isCurrentlyDownloading: false };
  for (const le of Object.values(DefaultLe)) {
    Database.updateEntity('OfflineLE', Database.newOfflineLE(le, flags));
  }
}
