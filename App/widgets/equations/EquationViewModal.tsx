import { ScrollView, StyleSheet } from 'react-native';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Look } from '../../shell/theme';
import { embeddedWebViewProps } from '../html/embeddedWebViewProps';
import SvgPicture from '../html/SvgPicture';
import { FullPage } from '../layers/FullPage';

/** The equation is enlarged by this factor: the size of normal text would be too small for a page of its own. */
const ZOOM = 1.8;

/** Shows one equation. Open while `visible` is true in the store; `dismiss` has to reset that value. */
export function EquationViewModal({ dismiss }: { dismiss: (result: object) => void }) {
  const { visible, wirisFile } = useRead(StoreSelectors.getUiModalWirisView);
  const { EquationSVG: picture, EquationAccessibilityText: text = '' } = wirisFile ?? {};
  return (
    <FullPage isOpen={visible} title="View Equation" onClose={() => dismiss({})}>
      <ScrollView contentContainerStyle={styles.page}>
        {!!picture && (
          <SvgPicture
            svgUrl={picture}
            text={text}
            zoom={ZOOM}
            dom={{ ...embeddedWebViewProps, matchContents: true }}
          />
        )}
      </ScrollView>
    </FullPage>
  );
}

const styles = StyleSheet.create({ page: { padding: Look.space.l } });
