import { format } from 'date-fns/format';
import { getExtFromName } from '../../platform/files/Utils';

/**
 * Returns a file name with the current time for a photo or recording from this device, e.g.
 * "photo_2026_03_05_14_07_09". Adds the file extension of `source`, if there is one.
 */
export function createTimestampedName(prefix: 'photo' | 'video' | 'audio', source = '') {
  const extension = getExtFromName(source).toLowerCase();
  const name = `${prefix}_${format(new Date(), 'yyyy_MM_dd_HH_mm_ss')}`;
  return extension ? `${name}.${extension}` : name;
}
