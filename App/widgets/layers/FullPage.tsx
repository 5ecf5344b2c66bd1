import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useScreenInsets } from '../../platform/page/screenInsets';
import { Colors } from '../../shell/theme';
import { BarButton } from '../bars/BarButton';
import { NavBar } from '../bars/NavBar';
import { AboveKeyboard } from '../fields/AboveKeyboard';
import { Icon, type IconName } from '../Icon';
import { Layer } from './Layer';

type HeadedPageProps = {
  title?: string;
  /** Shown in the header instead of the title. */
  heading?: ReactNode;
  right?: ReactNode;
  closeIcon?: IconName;
  closeLabel?: string;
  onClose: () => void;
  children: ReactNode;
};

/**
 * A page with its own header, for a full-screen layer that is opened with `openLayer`. In JSX, use `FullPage` instead.
 */
export const PageWithHeader = ({
  title = '',
  heading,
  right,
  closeIcon = 'arrow-left',
  closeLabel = 'Back',
  onClose,
  children,
}: HeadedPageProps) => (
  <View
    style={[styles.page, { paddingBottom: useScreenInsets().bottom }]}
    role="dialog"
    aria-modal
    aria-label={title}
  >
    <NavBar
      left={
        <BarButton label={closeLabel} onPress={onClose}>
          <Icon name={closeIcon} size={24} />
        </BarButton>
      }
      title={heading ?? title}
      right={right}
    />
    <AboveKeyboard>{children}</AboveKeyboard>
  </View>
);

export const FullPage = ({ isOpen, ...page }: HeadedPageProps & { isOpen: boolean }) => (
  <Layer isOpen={isOpen} placement="full" onClose={page.onClose}>
    <PageWithHeader {...page} />
  </Layer>
);

const styles = StyleSheet.create({
  page: { flex: 1, width: '100%', backgroundColor: Colors.background },
});
