import type { FileKind } from '../../platform/files/pickFile';
import type { IconName } from '../../widgets/Icon';
import { Sheet, SheetOption } from '../../widgets/layers/Sheet';
import { CHEMISTRY_EQUATION, MATH_EQUATION } from './useEquations';

type AttachmentSheetProps = {
  isOpen: boolean;
  onClose: () => void;
  hasEquations: boolean;
  onAddEquation: (equationType: number) => void;
  onAddFile: (kind: FileKind) => void;
};

const EQUATION_EDITORS: { type: number; text: string; icon: IconName }[] = [
  { type: MATH_EQUATION, text: 'Math Writer', icon: 'sigma' },
  { type: CHEMISTRY_EQUATION, text: 'Chemistry Writer', icon: 'flask-conical' },
];
const FILE_KINDS: { kind: FileKind; text: string; icon: IconName }[] = [
  { kind: 'image', text: 'Photo', icon: 'camera' },
  { kind: 'audio', text: 'Audio', icon: 'mic' },
  { kind: 'video', text: 'Video', icon: 'video' },
  { kind: 'doc', text: 'Document', icon: 'file-text' },
];

export const AttachmentSheet = ({
  isOpen,
  onClose,
  hasEquations,
  onAddEquation,
  onAddFile,
}: AttachmentSheetProps) => (
  <Sheet isOpen={isOpen} onClose={onClose} title="Attachment">
    {hasEquations &&
      EQUATION_EDITORS.map(({ type, text, icon }) => (
        <SheetOption key={type} text={text} icon={icon} onPress={() => onAddEquation(type)} />
      ))}
    {FILE_KINDS.map(({ kind, text, icon }) => (
      <SheetOption key={kind} text={text} icon={icon} onPress={() => onAddFile(kind)} />
    ))}
  </Sheet>
);
