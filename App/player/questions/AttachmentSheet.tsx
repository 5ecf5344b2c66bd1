import type { FileKind } from '../../platform/files/pickFile';
import type { IconName } from '../../widgets/Icon';
import { Sheet, SheetOption } from '../../widgets/layers/Sheet';
import { CHEMISTRY, MATH } from './useEquations';

type AttachmentSheetProps = {
  isOpen: boolean;
  onClose: () => void;
  hasEquations: boolean;
  onWrite: (equationType: number) => void;
  onChoose: (kind: FileKind) => void;
};

const WRITERS: { type: number; text: string; icon: IconName }[] = [
  { type: MATH, text: 'Math Writer', icon: 'sigma' },
  { type: CHEMISTRY, text: 'Chemistry Writer', icon: 'flask-conical' },
];
const FILES: { kind: FileKind; text: string; icon: IconName }[] = [
  { kind: 'image', text: 'Photo', icon: 'camera' },
  { kind: 'audio', text: 'Audio', icon: 'mic' },
  { kind: 'video', text: 'Video', icon: 'video' },
  { kind: 'doc', text: 'Document', icon: 'file-text' },
];

export const AttachmentSheet = ({
  isOpen,
  onClose,
  hasEquations,
  onWrite,
  onChoose,
}: AttachmentSheetProps) => (
  <Sheet isOpen={isOpen} onClose={onClose} title="Attachment">
    {hasEquations &&
      WRITERS.map(({ type, text, icon }) => (
        <SheetOption key={type} text={text} icon={icon} onPress={() => onWrite(type)} />
      ))}
    {FILES.map(({ kind, text, icon }) => (
      <SheetOption key={kind} text={text} icon={icon} onPress={() => onChoose(kind)} />
    ))}
  </Sheet>
);
