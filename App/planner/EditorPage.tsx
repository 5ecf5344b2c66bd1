import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { Colors, Look, Metrics } from '../shell/theme';
import { Button, type ButtonProps } from '../widgets/Button';
import { BgTaskBanner } from '../widgets/bars/BgTaskBanner';
import { OfflineBanner } from '../widgets/bars/OfflineBanner';
import { FieldError } from '../widgets/fields/FormTextInput';
import { Spinner } from '../widgets/Spinner';

type PageProps = { top?: ReactNode; children: ReactNode };

/** A form for a plan or for something in it. */
export const EditorPage = ({ top, children }: PageProps) => (
  <View style={styles.page}>
    <BgTaskBanner />
    {top}
    <ScrollView
      style={styles.scroll}
      contentContainerStyle={styles.content}
      keyboardShouldPersistTaps="handled"
      automaticallyAdjustKeyboardInsets
    >
      {children}
    </ScrollView>
    <OfflineBanner />
  </View>
);

type EditorButton = Pick<ButtonProps, 'text' | 'kind' | 'onPress'>;
type FootProps = { error: string; isSaving: boolean; left: EditorButton; right: EditorButton };

/** What is wrong, and the two ways out. While a change is on its way to the server there is none. */
export const EditorFoot = ({ error, isSaving, left, right }: FootProps) => (
  <>
    {!!error && <FieldError text={error} />}
    <View style={styles.buttons}>
      {isSaving ? (
        <Spinner />
      ) : (
        [left, right].map((button) => (
          <Button key={button.text} {...button} style={styles.button} />
        ))
      )}
    </View>
  </>
);

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: Colors.background },
  scroll: { flex: 1 },
  content: { ...Look.column.form, padding: Metrics.marginHorizontal },
  buttons: {
    minHeight: Look.touch,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: Look.space.s,
    marginTop: Look.space.l,
  },
  button: { flex: 1 },
});
