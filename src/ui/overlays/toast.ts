import { create } from 'zustand';
import { translate } from '@/i18n/translate';

export interface Notice {
  id: string;
  variant: 'success' | 'error' | 'info' | 'warning';
  title: string;
  description?: string;
}

interface ToastState {
  /** What the notice display (`ToastStack`) shows at the moment. */
  toasts: readonly Notice[];
  push: (notice: Omit<Notice, 'id'>) => string;
  dismiss: (id: string) => void;
  clear: () => void;
}

let showNotice: ((notice: Notice) => void) | null = null;

/** The mounted notice display takes the notices from here. */
export function setNoticeDisplay(display: ((notice: Notice) => void) | null): void {
  showNotice = display;
}

export const useToastStore = create<ToastState>()((set) => ({
  toasts: [],
  push: (notice) => {
    const id = crypto.randomUUID();
    showNotice?.({ ...notice, id });
    return id;
  },
  dismiss: (id) => set(({ toasts }) => ({ toasts: toasts.filter((notice) => notice.id !== id) })),
  clear: () => set({ toasts: [] }),
}));

const raise = (variant: Notice['variant']) => (title: string, description?: string) =>
  useToastStore.getState().push({
    variant,
    title: translate(title),
    ...(description ? { description: translate(description) } : {}),
  });

/** Short notices. They take English texts, translate them and return at once. */
export const toast = {
  success: raise('success'),
  error: raise('error'),
  info: raise('info'),
  warning: raise('warning'),
};
