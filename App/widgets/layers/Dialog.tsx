import type { ComponentProps } from 'react';
import { DialogCard } from './DialogCard';
import { Layer } from './Layer';

type DialogProps = ComponentProps<typeof DialogCard> & { isOpen: boolean; onClose: () => void };

/** A dialog with any content. To ask a simple question, use `showAlert` instead. */
export const Dialog = ({ isOpen, onClose, ...card }: DialogProps) => (
  <Layer isOpen={isOpen} placement="middle" onClose={onClose}>
    <DialogCard {...card} />
  </Layer>
);
