import { format } from 'date-fns/format';

/** What was made on this device is named by the time, as "photo_2026_03_05_14_07_09". */
export const stampedName = (prefix: 'photo' | 'video' | 'audio') =>
  `${prefix}_${format(new Date(), 'yyyy_MM_dd_HH_mm_ss')}`;
