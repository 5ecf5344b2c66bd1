import type { ImageSourcePropType } from 'react-native';
import { BackButton } from '../widgets/bars/BarButton';
import { NavBar } from '../widgets/bars/NavBar';

type Props = { title?: string; image?: ImageSourcePropType };

/** For forms that say by a picture what they are for. */
export const PictureTitleNavBar = ({ title, image }: Props) => (
  <NavBar left={<BackButton />} title={title} picture={image} />
);
