import { CANCEL } from 'redux-saga';
import { DialogCard } from './DialogCard';
import { closeLayer, openLayer } from './layers';

export type AlertButton<Answer extends string = string> = {
  text: Answer;
  /** `cancel`: the safe way out, which Escape and the back button take as well. */
  style?: 'default' | 'cancel' | 'destructive';
};

/**
 * Asks, and waits for the button that is pressed; its text is the answer.
 * `const answer = yield* call(showAlert, 'Delete folder', 'Are you sure?', [{ text: 'Cancel', style: 'cancel' }, { text: 'Delete', style: 'destructive' }])`
 */
export function showAlert<Answer extends string = never>(
  title: string,
  message?: string,
  buttons?: readonly AlertButton<Answer>[],
): Promise<Answer | 'OK'> {
  let id: number;
  const answer = new Promise<Answer | 'OK'>((resolve) => {
    const choices: readonly AlertButton<Answer | 'OK'>[] = buttons ?? [{ text: 'OK' }];
    const answer = (text: Answer | 'OK') => {
      closeLayer(id);
      resolve(text);
    };
    // Where no choice is safe, one must be made.
    const safe =
      choices.find(({ style }) => style === 'cancel') ?? (buttons?.[1] ? undefined : choices[0]);
    id = openLayer({
      place: 'middle',
      onClose: () => safe && answer(safe.text),
      content: (
        <DialogCard
          isAlert
          title={title}
          text={message}
          buttons={choices.map((button, index) => ({
            text: button.text,
            kind: kindOf(button, index === choices.length - 1),
            onPress: () => answer(button.text),
          }))}
        />
      ),
    });
  });
  // A question that no flow waits for any more is gone.
  return Object.assign(answer, { [CANCEL]: () => closeLayer(id) });
}

function kindOf({ style }: AlertButton, isLast: boolean) {
  if (style === 'destructive') return 'danger';
  return isLast && style !== 'cancel' ? 'full' : 'plain';
}
