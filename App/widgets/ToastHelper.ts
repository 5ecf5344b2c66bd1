import { held } from './held';

export type ToastKind = 'info' | 'warning' | 'success' | 'error';
export type Toast = { id: number; title: string; message?: string; kind: ToastKind };

/** The message on the screen: a new one takes the place of the one before. */
export const shownToast = held<Toast | null>(null);

let lastId = 0;

const show = (kind: ToastKind) => (title: string, message?: string) => {
  lastId += 1;
  shownToast.set({ id: lastId, title, message, kind });
};

export const ToastHelper = {
  showInfo: show('info'),
  showWarning: show('warning'),
  showSuccess: show('success'),
  showError: show('error'),
};
