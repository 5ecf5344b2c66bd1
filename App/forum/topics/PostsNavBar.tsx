import type { ImageSourcePropType } from 'react-native';
import { Colors } from '../../shell/theme';
import { BackButton } from '../../widgets/bars/BarButton';
import { NavBar } from '../../widgets/bars/NavBar';

type Props = { title?: string; image?: ImageSourcePropType };

export const PostsNavBar = ({ title, image }: Props) => (
  <NavBar
    left={<BackButton color={Colors.white} />}
    title={title}
    picture={image}
    color={Colors.forumThemeBlue}
    titleColor={Colors.white}
  />
);
