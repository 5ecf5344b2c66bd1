import { ScrollView, StyleSheet } from 'react-native';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Look } from '../../shell/theme';
import { partOfPage } from '../html/partOfPage';
import SvgPicture from '../html/SvgPicture';
import { FullPage } from '../layers/FullPage';

/** Equations are drawn as large as the text around them. */
const ZOOM = 1.8;

/** Shows one equation: open while `uiModalWirisView` says so; `dismiss` has to close it. */
export function EquationViewModal({ dismiss }: { dismiss: (result: object) => void }) {
  const { visible, wirisFile } = useRead(StoreSelectors.getUiModalWirisView);
  const { EquationSVG: picture, EquationAccessibilityText: text = '' } = wirisFile ?? {};
  return (
    <FullPage isOpen={visible} title="View Equation" onClose={() => dismiss({})}>
      <ScrollView contentContainerStyle={styles.page}>
        {!!picture && (
          <SvgPicture
            picture={picture}
            text={text}
            zoom={ZOOM}
            dom={{ ...partOfPage, matchContents: true }}
          />
        )}
      </ScrollView>
    </FullPage>
  );
}

const styles = StyleSheet.create({ page: { padding: Look.space.l } });
