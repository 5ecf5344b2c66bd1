import { useEffect, useId } from 'react';
import { Keyboard } from 'react-native';
import type { FileKind } from '../../platform/files/pickFile';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { held } from '../../shell/store/held';
import { useIsHere, useSend } from '../../shell/store/hooks';
// Safari opens no chooser for a press that is a second old: this script must be here before.
import { type Asking, addFile, choosePhoto, editPhoto, type PickedFile } from './sources';

/** The things for which a file is being chosen or made ready. Each says whose it is, too: nobody waits for another's file. */
export const pickings = held<readonly string[]>([]);

/** On so many open pages something waits for its file: whoever saves now would save without it. */
const waiting = held(0);
export const isPickingNow = { get: () => waiting.get() > 0, use: () => waiting.use() > 0 };

/**
 * Lets the user pick one file at a time. `record` opens the recorder, which hands over the sound itself. A film takes its time:
 * `onPicked` files it under who chose it, whoever is here by then. With a `thing`, whoever opens that anew waits for it, too.
 */
export function usePicking(
  onPicked: (file: PickedFile) => void,
  record = () => {},
  thing?: string,
) {
  const send = useSend();
  const isHere = useIsHere();
  const form = useId();
  const key = thing ?? form;
  const isPicking = pickings.use().includes(key);
  useEffect(() => {
    if (!isPicking) return;
    waiting.set(waiting.get() + 1);
    return () => waiting.set(waiting.get() - 1);
  }, [isPicking]);

  const pick = async (ask: () => Promise<PickedFile | null>) => {
    if (isPicking) return;
    pickings.set([...pickings.get(), key]);
    Keyboard.dismiss();
    // Whoever records or chooses a sound does not want to hear another one.
    send(ActionCreators.uiLeSetAudioPlayer(null));
    try {
      const file = await ask();
      if (file) onPicked(file);
    } finally {
      pickings.set(pickings.get().filter((each) => each !== key));
    }
  };

  return {
    isPicking,
    /** Asks where it is to come from, first; after so many milliseconds, when a sheet has to go before. */
    add: (kind: FileKind, asking: Asking = 'page', after = 0) =>
      pick(async () => {
        await new Promise((later) => setTimeout(later, after));
        return addFile(kind, asking, record, isHere);
      }),
    choosePhoto: () => pick(() => choosePhoto(isHere)),
    /** The changed picture takes the place of the old one, which `remove` takes away. */
    edit: (address: string, remove: () => void) =>
      pick(async () => {
        const file = await editPhoto(address);
        if (file && isHere()) remove();
        return file;
      }),
  };
}
