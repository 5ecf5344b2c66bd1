import { ScrollView, StyleSheet } from 'react-native';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { ToastHelper } from '../../shell/store/ToastHelper';
import type { EquationRecord } from '../../storage/records';
import { partOfPage } from '../html/partOfPage';
import { FullPage } from '../layers/FullPage';
import { loadedLater } from '../loadedLater';
import type { DrawnEquation } from './written';

/** What was written, with everything that the opener gave; an empty record when the user turned back. */
export type EquationResult = Partial<DrawnEquation> & {
  EquationType?: number;
  /** The equation as it was before. */
  wirisFile?: EquationRecord | null;
  props?: unknown;
  stateAnswer?: unknown;
  isEdit?: boolean;
};

const EquationWriter = loadedLater(() => import('./EquationWriter').then((file) => file.default));

const CHEMISTRY = 2;
/** A shorter text holds no formula. */
const EMPTY_UP_TO = 10;

/** The equation editor: open while `uiModalWiris` says so; `dismiss` has to close it. */
export function EquationEditorModal({ dismiss }: { dismiss: (result: EquationResult) => void }) {
  const opened = useRead(StoreSelectors.getUiModalWiris);
  const { visible, title, EquationType, wirisFile, props, stateAnswer } = opened;
  const written = wirisFile?.EquationMML ?? '';
  const isEdit = written.length > EMPTY_UP_TO;
  const submit = async (drawn: DrawnEquation) =>
    dismiss({ ...drawn, EquationType, wirisFile, props, stateAnswer, isEdit });
  return (
    <FullPage isOpen={visible} title={title} onClose={() => dismiss({})}>
      <ScrollView style={styles.page} keyboardShouldPersistTaps="handled">
        <EquationWriter
          mathml={isEdit ? written : ''}
          picture={wirisFile?.EquationSVG}
          isChemistry={EquationType === CHEMISTRY}
          onSubmit={submit}
          onFailure={async (isEmpty) =>
            isEmpty
              ? ToastHelper.showInfo('Attention!', 'Empty Writer.')
              : ToastHelper.showError('Error!', 'The equation could not be drawn.')
          }
          dom={{ ...partOfPage, matchContents: true }}
        />
      </ScrollView>
    </FullPage>
  );
}

const styles = StyleSheet.create({ page: { flex: 1 } });
