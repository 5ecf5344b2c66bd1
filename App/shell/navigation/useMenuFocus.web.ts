import { type RefObject, useEffect, useEffectEvent } from 'react';

const elementOf = (view: unknown) => (view instanceof HTMLElement ? view : undefined);

/** The open menu takes the focus, keeps it, closes on Escape and gives the focus back to what had it. */
export function useMenuFocus(menu: RefObject<unknown>, open: boolean, close: () => void) {
  const pressed = useEffectEvent(({ key }: KeyboardEvent) => {
    if (key === 'Escape') close();
  });
  useEffect(() => {
    const panel = elementOf(menu.current);
    if (!open || !panel) return;
    const before = document.activeElement;
    const page = panel.parentElement?.firstElementChild;
    page?.toggleAttribute('inert', true);
    panel.focus();
    const listen = (event: KeyboardEvent) => pressed(event);
    window.addEventListener('keydown', listen);
    return () => {
      window.removeEventListener('keydown', listen);
      page?.toggleAttribute('inert', false);
      if (before instanceof HTMLElement) before.focus();
    };
  }, [open, menu]);
}
