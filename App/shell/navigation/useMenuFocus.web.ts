import { type RefObject, useEffect, useRef } from 'react';
import type { View } from 'react-native';

const elementOf = (view: unknown) => (view instanceof HTMLElement ? view : undefined);

/** The open menu takes the focus, keeps it, closes on Escape and gives the focus back to what had it. */
export function useMenuFocus(menu: RefObject<View | null>, open: boolean, close: () => void) {
  const latest = useRef(close);
  latest.current = close;
  useEffect(() => {
    const panel = elementOf(menu.current);
    if (!open || !panel) return;
    const before = document.activeElement;
    const page = panel.parentElement?.firstElementChild;
    page?.toggleAttribute('inert', true);
    panel.focus();
    const pressed = ({ key }: KeyboardEvent) => key === 'Escape' && latest.current();
    window.addEventListener('keydown', pressed);
    return () => {
      window.removeEventListener('keydown', pressed);
      page?.toggleAttribute('inert', false);
      if (before instanceof HTMLElement) before.focus();
    };
  }, [open, menu]);
}
