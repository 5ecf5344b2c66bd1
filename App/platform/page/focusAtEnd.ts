import type { ComponentRef } from 'react';
import type { TextInput } from 'react-native';

/** Focuses a text field and moves the cursor to the end of its text. `text` must be the field's whole text. */
export function focusAtEnd(field: ComponentRef<typeof TextInput> | null, text: string) {
  field?.focus();
  field?.setSelection(text.length, text.length);
}
