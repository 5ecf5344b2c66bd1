import { type ComponentRef, type Ref, useEffect, useState } from 'react';
import { TextInput, type TextInputProps } from 'react-native';

const EDITABLE_AFTER_MS = 100;

/**
 * A text field that becomes editable 100 ms after it is shown. Otherwise, it would get the focus and open the keyboard
 * while its page is still sliding in.
 */
export function DelayedEditableTextInput(
  props: TextInputProps & { ref?: Ref<ComponentRef<typeof TextInput>> },
) {
  const { editable = true } = props;
  const [isEditable, setEditable] = useState(false);

  useEffect(() => {
    const timer = setTimeout(() => setEditable(editable), EDITABLE_AFTER_MS);
    return () => clearTimeout(timer);
  }, [editable]);

  return <TextInput {...props} editable={isEditable} />;
}
