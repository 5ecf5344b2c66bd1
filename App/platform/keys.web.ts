import type { KeyboardEvent } from 'react';

/** The toolkit takes the space bar for buttons only; boxes, tabs and switches are pressed with it too. */
export const spacePresses = (role: string | undefined): object =>
  role === undefined || role === 'button' || role === 'link' ? {} : { onKeyDown: pressBySpace };

function pressBySpace(event: KeyboardEvent<HTMLElement>) {
  if (event.key !== ' ' || event.target !== event.currentTarget) return;
  event.preventDefault();
  event.currentTarget.click();
}
