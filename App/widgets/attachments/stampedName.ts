import { format } from 'date-fns/format';
import { getExtFromName } from '../../platform/files/Utils';

/**
 * What was made on this device is named by the time, as "photo_2026_03_05_14_07_09", and has the extension of its
 * source, if that has one.
 */
export function stampedName(prefix: 'photo' | 'video' | 'audio', source = '') {
  const extension = getExtFromName(source).toLowerCase();
  const name = `${prefix}_${format(new Date(), 'yyyy_MM_dd_HH_mm_ss')}`;
  return extension ? `${name}.${extension}` : name;
}
