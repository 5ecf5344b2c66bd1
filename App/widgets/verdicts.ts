import { Colors, Images } from '../shell/theme';

const LOOKS: Record<number, { color: string; picture: typeof Images.ResultLike; text: string }> = {
  0: { color: '#FBB03B', picture: Images.ResultRetry, text: 'Asks for another try' },
  1: { color: Colors.olive, picture: Images.ResultLike, text: 'Well done' },
};

/** How an educator's verdict shows on an answer; nothing for none. */
export const verdictLook = (verdict: number | null) => LOOKS[verdict ?? -1];
