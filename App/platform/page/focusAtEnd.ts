import type { ComponentRef } from 'react';
import type { TextInput } from 'react-native';

/** Focuses the field with the cursor behind `text`, which must be the field's whole text. */
export function focusAtEnd(field: ComponentRef<typeof TextInput> | null, text: string) {
  field?.focus();
  field?.setSelection(text.length, text.length);
}
