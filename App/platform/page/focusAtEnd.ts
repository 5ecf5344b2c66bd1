import type { ComponentRef } from 'react';
import type { TextInput } from 'react-native';

/** To go on where the text ends. */
export function focusAtEnd(field: ComponentRef<typeof TextInput> | null, text: string) {
  field?.focus();
  field?.setSelection(text.length, text.length);
}
