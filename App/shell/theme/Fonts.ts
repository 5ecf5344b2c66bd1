import { isIphoneBrowser } from '../../platform/device';

export const Fonts = {
  type: {
    base: 'HelveticaNeue',
    bold: 'HelveticaNeue-Bold',
    emphasis: 'HelveticaNeue-Italic',
  },
  size: {
    h1: 38,
    h2: 34,
    h3: 30,
    h4: 26,
    h5: 20,
    h6: 19,
    regular: 17,
    input: isIphoneBrowser ? 16 : 14,
    medium: 14,
    small: 12,
    tiny: 8.5,
  },
} as const;
