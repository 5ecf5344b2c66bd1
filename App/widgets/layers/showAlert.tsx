import { CANCEL } from 'redux-saga';
import { DialogCard } from './DialogCard';
import { closeLayer, openLayer } from './layers';

export type AlertButton<Choice extends string = string> = {
  text: Choice;
  /** `cancel` is the safe choice, which Escape and the back button select, too. */
  style?: 'default' | 'cancel' | 'destructive';
};

/**
 * Shows a dialog and resolves with the text of the pressed button.
 * `const choice = yield* call(showAlert, 'Delete folder', 'Sure?', [{ text: 'No', style: 'cancel' }, { text: 'Yes' }])`
 */
export function showAlert<Choice extends string = never>(
  title: string,
  message?: string,
  buttons?: readonly AlertButton<Choice>[],
): Promise<Choice | 'OK'> {
  let id: number;
  const result = new Promise<Choice | 'OK'>((resolve) => {
    const choices: readonly AlertButton<Choice | 'OK'>[] = buttons ?? [{ text: 'OK' }];
    const choose = (text: Choice | 'OK') => {
      closeLayer(id);
      resolve(text);
    };
    // The choice that Escape and the back button select. Undefined if there are several buttons, but none has the style
    // `cancel`: the user then has to press a button.
    const safeChoice =
      choices.find(({ style }) => style === 'cancel') ?? (buttons?.[1] ? undefined : choices[0]);
    id = openLayer({
      placement: 'middle',
      onClose: () => safeChoice && choose(safeChoice.text),
      content: (
        <DialogCard
          isAlert
          title={title}
          text={message}
          buttons={choices.map((button, index) => ({
            text: button.text,
            kind: getButtonKind(button, index === choices.length - 1),
            onPress: () => choose(button.text),
          }))}
        />
      ),
    });
  });
  // redux-saga calls this if it cancels the flow that waits for the choice. The dialog then closes.
  return Object.assign(result, { [CANCEL]: () => closeLayer(id) });
}

function getButtonKind({ style }: AlertButton, isLast: boolean) {
  if (style === 'destructive') return 'danger';
  return isLast && style !== 'cancel' ? 'full' : 'plain';
}
