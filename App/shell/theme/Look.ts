import { Colors } from './Colors';

const DIVIDER_COLOR = '#E3E6EA';
const radius = { control: 3, step: 5, card: 12, dialog: 15, round: 999 };
const smallShadow = {
  shadowColor: '#142850',
  shadowOpacity: 0.08,
  shadowRadius: 8,
  shadowOffset: { width: 0, height: 2 },
  elevation: 2,
};
const width = { card: 330, dialog: 400, sheet: 480, form: 600, read: 720, page: 1120, menu: 300 };
const column = (maxWidth: number) => ({ width: '100%', maxWidth, alignSelf: 'center' }) as const;

/** Further design values, in addition to `Colors`, `Fonts` and `Metrics`. The times in `motion` are in milliseconds. */
export const Look = {
  successColor: '#1E7B2E',
  warningColor: '#8A5200',
  errorColor: '#C62828',
  /** Unlike `Colors.skyBlue`, this blue has enough contrast with white text. */
  darkSkyBlue: '#0074C2',
  dividerColor: DIVIDER_COLOR,
  insetBackground: '#F2F4F7',
  borderColor: '#C9CED6',
  disabledBorderColor: '#8F98A8',
  iconColor: '#7A828C',
  tintBlue: '#E8F5FF',
  tintGreen: '#E9F7EB',
  tintAmber: '#FFF4DF',
  tintRed: '#FDECEC',
  disabled: '#E5DEDE',
  backdrop: 'rgba(16,24,40,0.45)',
  space: { xs: 4, s: 8, m: 12, l: 16, xl: 25 },
  radius,
  width,
  /** Styles for content with a maximum width, which is centred in wide windows. */
  column: { form: column(width.form), read: column(width.read), page: column(width.page) },
  smallShadow,
  card: { borderRadius: radius.card, backgroundColor: Colors.white, ...smallShadow },
  bottomBorder: { borderBottomWidth: 1, borderBottomColor: DIVIDER_COLOR },
  largeShadow: {
    shadowColor: '#142850',
    shadowOpacity: 0.2,
    shadowRadius: 20,
    shadowOffset: { width: 0, height: 8 },
    elevation: 8,
  },
  minTouchSize: 44,
  browserHeaderHeight: 56,
  motion: { press: 100, fade: 150, in: 250, out: 200, toast: 2000, error: 5000 },
} as const;
