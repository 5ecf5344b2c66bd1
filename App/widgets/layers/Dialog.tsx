import type { ComponentProps } from 'react';
import { DialogCard } from './DialogCard';
import { Layer } from './Layer';

type DialogProps = ComponentProps<typeof DialogCard> & { isOpen: boolean; onClose: () => void };

/** A window over the page that holds more than a question; for a question take `showAlert`. */
export const Dialog = ({ isOpen, onClose, ...card }: DialogProps) => (
  <Layer isOpen={isOpen} place="middle" onClose={onClose}>
    <DialogCard {...card} />
  </Layer>
);
