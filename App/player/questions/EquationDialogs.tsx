import { EquationEditorModal } from '../../widgets/equations/EquationEditorModal';
import { Sheet, SheetOption } from '../../widgets/layers/Sheet';
import type { StepLinks } from '../useStepLinks';
import { MATH, type useEquations } from './useEquations';

type EquationDialogsProps = Pick<
  ReturnType<typeof useEquations>,
  'selected' | 'select' | 'isEditorOpen' | 'openEditor' | 'finishEditing'
> & {
  canEdit: boolean;
  onView: StepLinks['onWirisView'];
};

export const EquationDialogs = (props: EquationDialogsProps) => {
  const { selected, select, isEditorOpen, openEditor, finishEditing, canEdit, onView } = props;
  return (
    <>
      <Sheet isOpen={selected !== null} onClose={() => select(null)} title="Select Option">
        <SheetOption
          text="View"
          icon="eye"
          onPress={() => {
            select(null);
            if (selected) onView(selected);
          }}
        />
        {canEdit && (
          <SheetOption
            text="Edit"
            icon="pencil"
            onPress={() => selected && openEditor(selected.EquationType ?? MATH, selected)}
          />
        )}
      </Sheet>
      {isEditorOpen && <EquationEditorModal dismiss={finishEditing} />}
    </>
  );
};
