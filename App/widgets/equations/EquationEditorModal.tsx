import { ScrollView, StyleSheet } from 'react-native';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { ToastHelper } from '../../shell/store/ToastHelper';
import type { EquationRecord } from '../../storage/records';
import { embeddedWebViewProps } from '../html/embeddedWebViewProps';
import { FullPage } from '../layers/FullPage';
import { lazyWithRetry } from '../lazyWithRetry';
import type { DrawnEquation } from './equationInput';

/** The new equation, together with the values that were passed to the editor; `{}` if the user cancels. */
export type EquationResult = Partial<DrawnEquation> & {
  EquationType?: number;
  /** The equation before editing. */
  wirisFile?: EquationRecord | null;
  props?: unknown;
  stateAnswer?: unknown;
  isEdit?: boolean;
};

const EquationWriter = lazyWithRetry(() => import('./EquationWriter').then((file) => file.default));

const CHEMISTRY_TYPE = 2;
/** MathML with at most this many characters contains no formula. */
const EMPTY_MATHML_LENGTH = 10;

/** The equation editor. Open while `visible` is true in the store; `dismiss` has to reset that value. */
export function EquationEditorModal({ dismiss }: { dismiss: (result: EquationResult) => void }) {
  const modalState = useRead(StoreSelectors.getUiModalWiris);
  const { visible, title, EquationType, wirisFile, props, stateAnswer } = modalState;
  const mathml = wirisFile?.EquationMML ?? '';
  const isEdit = mathml.length > EMPTY_MATHML_LENGTH;
  const submit = async (drawn: DrawnEquation) =>
    dismiss({ ...drawn, EquationType, wirisFile, props, stateAnswer, isEdit });
  return (
    <FullPage isOpen={visible} title={title} onClose={() => dismiss({})}>
      <ScrollView style={styles.page} keyboardShouldPersistTaps="handled">
        <EquationWriter
          mathml={isEdit ? mathml : ''}
          svgUrl={wirisFile?.EquationSVG}
          isChemistry={EquationType === CHEMISTRY_TYPE}
          onSubmit={submit}
          onFailure={async (isEmpty) =>
            isEmpty
              ? ToastHelper.showInfo('Attention!', 'Empty Writer.')
              : ToastHelper.showError('Error!', 'The equation could not be drawn.')
          }
          dom={{ ...embeddedWebViewProps, matchContents: true }}
        />
      </ScrollView>
    </FullPage>
  );
}

const styles = StyleSheet.create({ page: { flex: 1 } });
