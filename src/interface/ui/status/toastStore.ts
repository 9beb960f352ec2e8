import type { ReactNode } from 'react';
import { createStore } from '../../utils/createStore';

export type ToastKind = 'error' | 'info' | 'success' | 'warning';

export interface ToastOptions {
  /** A toast with the id of one on screen takes its place. */
  id?: string | undefined;
  kind?: ToastKind | undefined;
  /** Milliseconds on screen; the pointer over a toast holds it. */
  duration?: number | undefined;
  /** Its time stands still while nobody touches the mouse or the keyboard. By default, that of errors and warnings. */
  waitsForUser?: boolean | undefined;
  /** Of the toasts of one stack, the newest lies on top of the others. */
  stack?: string | undefined;
}

export interface ShownToast extends Pick<ToastOptions, 'stack' | 'waitsForUser'> {
  id: string;
  kind: ToastKind;
  content: ReactNode;
  duration: number;
  isOver?: () => boolean;
}

type Change = (shown: readonly ShownToast[]) => readonly ShownToast[];

const durations = { error: 10_000, warning: 8_000, info: 6_000, success: 4_000 };

/** The oldest first. */
export const toastStore = createStore<readonly ShownToast[], Change>((shown, change) => change(shown), []);
let toastCount = 0;

/** Shows a toast and returns its id. */
export function showToast(content: ReactNode, options: ToastOptions = {}): string {
  const { kind = 'info', id = `toast-${++toastCount}`, duration = durations[kind], stack } = options;
  const { waitsForUser = kind === 'error' || kind === 'warning' } = options;
  const toast = { id, kind, content, duration, waitsForUser, stack };
  toastStore.dispatch(shown =>
    shown.some(other => other.id === id) ? shown.map(other => (other.id === id ? toast : other)) : [...shown, toast],
  );
  return id;
}

/** The toast goes as soon as `isOver` says that it is no longer true. One that takes its place stays. */
export function dismissToastWhen(isOver: () => boolean, id: string): void {
  toastStore.dispatch(shown => shown.map(toast => (toast.id === id ? { ...toast, isOver } : toast)));
}

let isCheckAwaited = false;

/**
 * Must be called whenever something has changed that a toast speaks of. What changes together is looked at once, as soon as
 * all of it is done.
 */
export function checkToasts(): void {
  if (isCheckAwaited) return;
  isCheckAwaited = true;
  queueMicrotask(() => {
    isCheckAwaited = false;
    const over = new Set(toastStore.getState().filter(({ isOver }) => isOver?.()));
    if (over.size > 0) toastStore.dispatch(shown => shown.filter(toast => !over.has(toast)));
  });
}

/** Takes one toast away, or without an id all of them. */
export function dismissToast(id?: string): void {
  toastStore.dispatch(shown => (id === undefined ? [] : shown.filter(toast => toast.id !== id)));
}
