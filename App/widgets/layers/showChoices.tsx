import { StyleSheet, Text, View } from 'react-native';
import { useScreenInsets } from '../../platform/page/screenInsets';
import { Colors, Look } from '../../shell/theme';
import { TestId } from '../TestId';
import { Touch } from '../Touch';
import { textStyles } from '../textStyles';
import { closeLayer, openLayer } from './layers';

const CANCEL = 'Cancel';

type ChoicesProps = {
  title: string;
  choices: readonly string[];
  onChoose: (index: number) => void;
  onCancel: () => void;
  testId?: string;
};

function Choices({ title, choices, onChoose, onCancel, testId }: ChoicesProps) {
  const paddingBottom = Math.max(Look.space.m, useScreenInsets().bottom);
  return (
    <View
      style={[styles.sheet, { paddingBottom }]}
      role="dialog"
      aria-modal
      aria-label={title}
      testID={testId}
    >
      {testId && <TestId name={testId} />}
      <View style={styles.group}>
        {!!title && <Text style={styles.title}>{title}</Text>}
        {choices.map((choice, index) => (
          <Touch
            key={choice}
            onPress={() => onChoose(index)}
            style={[styles.choice, (index > 0 || !!title) && styles.line]}
          >
            <Text style={styles.text}>{choice}</Text>
          </Touch>
        ))}
      </View>
      <View style={styles.group}>
        <Touch onPress={onCancel} style={styles.choice}>
          <Text style={[styles.text, styles.cancel]}>{CANCEL}</Text>
        </Touch>
      </View>
    </View>
  );
}

/**
 * Shows a sheet with a few choices. Resolves with the text of the selected one, or with `null` if the user cancels.
 * `const choice = yield* call(showChoices, 'Select an audio', ['Record Audio...', 'Choose from Library...'])`
 */
export function showChoices<Choice extends string>(
  title: string,
  choices: readonly Choice[],
  testId?: string,
): Promise<Choice | null> {
  return new Promise((resolve) => {
    const finish = (choice: Choice | null) => {
      closeLayer(id);
      resolve(choice);
    };
    const cancel = () => finish(null);
    const id = openLayer({
      placement: 'bottom',
      closesOnOutsidePress: true,
      onClose: cancel,
      content: (
        <Choices
          title={title}
          choices={choices}
          onChoose={(index) => finish(choices[index] ?? null)}
          onCancel={cancel}
          testId={testId}
        />
      ),
    });
  });
}

const styles = StyleSheet.create({
  sheet: {
    width: '100%',
    maxWidth: Look.width.sheet,
    padding: Look.space.m,
    gap: Look.space.s,
  },
  group: { borderRadius: Look.radius.dialog, overflow: 'hidden', backgroundColor: Colors.white },
  title: { ...textStyles.small, fontWeight: '500', textAlign: 'center', padding: Look.space.m },
  choice: { minHeight: 54, paddingHorizontal: Look.space.l, outlineOffset: -2 },
  line: { borderTopWidth: 1, borderTopColor: Look.dividerColor },
  text: { ...textStyles.title, fontWeight: '400', textAlign: 'center', color: Colors.darkBlue },
  cancel: { fontWeight: '700' },
});
