import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { BarButton } from '../shell/headers/BarButton';
import { NavBar } from '../shell/headers/NavBar';
import { Colors } from '../shell/theme';
import { Icon, type IconName } from './Icon';
import { Layer } from './Layer';

type FullPageProps = {
  isOpen: boolean;
  title?: string;
  /** Takes the place of the title. */
  heading?: ReactNode;
  closeIcon?: IconName;
  closeName?: string;
  onClose: () => void;
  children: ReactNode;
};

/** A page over the whole app, with a header of its own. */
export const FullPage = ({
  isOpen,
  title = '',
  heading,
  closeIcon = 'arrow-left',
  closeName = 'Back',
  onClose,
  children,
}: FullPageProps) => (
  <Layer isOpen={isOpen} place="full" onClose={onClose}>
    <View style={styles.page} role="dialog" aria-modal aria-label={title}>
      <NavBar
        left={
          <BarButton label={closeName} onPress={onClose}>
            <Icon name={closeIcon} size={24} />
          </BarButton>
        }
        title={heading ?? title}
      />
      {children}
    </View>
  </Layer>
);

const styles = StyleSheet.create({
  page: { flex: 1, width: '100%', backgroundColor: Colors.background },
});
