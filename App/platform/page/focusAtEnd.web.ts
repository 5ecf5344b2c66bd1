export function focusAtEnd(field: unknown, text: string) {
  if (!(field instanceof HTMLTextAreaElement)) return;
  field.focus();
  field.setSelectionRange(text.length, text.length);
}
