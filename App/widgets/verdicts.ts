import { Colors, Images } from '../shell/theme';

const VERDICT_LOOKS: Record<
  number,
  { color: string; picture: typeof Images.ResultLike; text: string }
> = {
  0: { color: '#FBB03B', picture: Images.ResultRetry, text: 'Asks for another try' },
  1: { color: Colors.olive, picture: Images.ResultLike, text: 'Well done' },
};

/** Returns the colour, picture and text for an educator's verdict on an answer; undefined if there is no verdict. */
export const getVerdictLook = (verdict: number | null) => VERDICT_LOOKS[verdict ?? -1];
