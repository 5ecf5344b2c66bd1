import type { KeyboardEvent } from 'react';

/**
 * Lets the user press checkboxes, tabs and switches with the space bar. React Native Web supports it only for buttons.
 */
export const pressOnSpace = (role: string | undefined): object =>
  role === undefined || role === 'button' || role === 'link' ? {} : { onKeyDown: clickOnKey(' ') };

/** Lets the user open a link within a text with the Enter key. React Native Web supports it only for other controls. */
export const pressOnEnter: object = { onKeyDown: clickOnKey('Enter') };

function clickOnKey(key: string) {
  return (event: KeyboardEvent<HTMLElement>) => {
    if (event.key !== key || event.target !== event.currentTarget) return;
    event.preventDefault();
    event.currentTarget.click();
  };
}

/** Props for a menu or a row of tabs: the arrow keys move the focus between the controls. */
export const moveFocusByArrows: object = { onKeyDown: moveFocusOnArrowKey };

const FOCUS_STEPS: Record<string, number> = {
  ArrowDown: 1,
  ArrowRight: 1,
  ArrowUp: -1,
  ArrowLeft: -1,
};

function moveFocusOnArrowKey(event: KeyboardEvent<HTMLElement>) {
  const step = FOCUS_STEPS[event.key];
  const controls = [...event.currentTarget.querySelectorAll<HTMLElement>('[tabindex="0"]')];
  const index = controls.findIndex((control) => control === document.activeElement);
  if (!step || index < 0) return;
  event.preventDefault();
  controls[(index + step + controls.length) % controls.length]?.focus();
}

const DIRECTIONS: Record<string, [number, number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** Props that let the user move a draggable element with the arrow keys. Calls `step` with -1, 0 or 1 for each axis. */
export const onArrowKeys = (step: (x: number, y: number) => void): object => ({
  tabIndex: 0,
  onKeyDown: (event: KeyboardEvent) => {
    const direction = DIRECTIONS[event.key];
    if (!direction) return;
    event.preventDefault();
    step(...direction);
  },
});
