import { EquationEditorModal } from '../../widgets/equations/EquationEditorModal';
import { Sheet, SheetOption } from '../../widgets/layers/Sheet';
import type { LinkHandlers } from '../useLinkHandlers';
import { MATH_EQUATION, type useEquations } from './useEquations';

type EquationDialogsProps = Pick<
  ReturnType<typeof useEquations>,
  'selectedEquation' | 'selectEquation' | 'isEditorOpen' | 'openEditor' | 'finishEditing'
> & {
  canEdit: boolean;
  onView: LinkHandlers['onWirisView'];
};

export const EquationDialogs = (props: EquationDialogsProps) => {
  const {
    selectedEquation,
    selectEquation,
    isEditorOpen,
    openEditor,
    finishEditing,
    canEdit,
    onView,
  } = props;
  return (
    <>
      <Sheet
        isOpen={selectedEquation !== null}
        onClose={() => selectEquation(null)}
        title="Select Option"
      >
        <SheetOption
          text="View"
          icon="eye"
          onPress={() => {
            selectEquation(null);
            if (selectedEquation) onView(selectedEquation);
          }}
        />
        {canEdit && (
          <SheetOption
            text="Edit"
            icon="pencil"
            onPress={() =>
              selectedEquation &&
              openEditor(selectedEquation.EquationType ?? MATH_EQUATION, selectedEquation)
            }
          />
        )}
      </Sheet>
      {isEditorOpen && <EquationEditorModal dismiss={finishEditing} />}
    </>
  );
};
