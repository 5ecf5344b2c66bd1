import { CANCEL } from 'redux-saga';
import { DialogCard } from './DialogCard';
import { closeLayer, openLayer } from './layers';

export type AlertButton<Answer extends string = string> = {
  text: Answer;
  /** `cancel` is the safe choice, which Escape and the back button select, too. */
  style?: 'default' | 'cancel' | 'destructive';
};

/**
 * Shows a dialog and resolves with the text of the pressed button.
 * `const choice = yield* call(showAlert, 'Delete folder', 'Sure?', [{ text: 'No', style: 'cancel' }, { text: 'Yes' }])`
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
    // For Escape and the back button. If there are several buttons and none is `cancel`, the user has to press one.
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
  // Saga calls this if the flow that waits for the choice is cancelled: the dialog closes.
  return Object.assign(answer, { [CANCEL]: () => closeLayer(id) });
}

function kindOf({ style }: AlertButton, isLast: boolean) {
  if (style === 'destructive') return 'danger';
  return isLast && style !== 'cancel' ? 'full' : 'plain';
}
