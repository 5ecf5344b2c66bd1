import type { ImageSourcePropType } from 'react-native';
import { BackButton } from '../widgets/bars/BarButton';
import { NavBar } from '../widgets/bars/NavBar';

type Props = { title?: string; image?: ImageSourcePropType };

export const PictureTitleNavBar = ({ title, image }: Props) => (
  <NavBar left={<BackButton />} title={title} picture={image} />
);
