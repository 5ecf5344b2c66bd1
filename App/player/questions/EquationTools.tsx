import { EquationEditorModal } from '../../widgets/equations/EquationEditorModal';
import { Sheet, SheetOption } from '../../widgets/layers/Sheet';
import type { StepLinks } from '../useStepLinks';
import { MATH, type useEquations } from './useEquations';

type EquationToolsProps = Pick<
  ReturnType<typeof useEquations>,
  'pressed' | 'press' | 'isWriting' | 'write' | 'finish'
> & {
  canEdit: boolean;
  onView: StepLinks['onWirisView'];
};

export const EquationTools = (props: EquationToolsProps) => {
  const { pressed, press, isWriting, write, finish, canEdit, onView } = props;
  return (
    <>
      <Sheet isOpen={pressed !== null} onClose={() => press(null)} title="Select Option">
        <SheetOption
          text="View"
          icon="eye"
          onPress={() => {
            press(null);
            if (pressed) onView(pressed);
          }}
        />
        {canEdit && (
          <SheetOption
            text="Edit"
            icon="pencil"
            onPress={() => pressed && write(pressed.EquationType ?? MATH, pressed)}
          />
        )}
      </Sheet>
      {isWriting && <EquationEditorModal dismiss={finish} />}
    </>
  );
};
