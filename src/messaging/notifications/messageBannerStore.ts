import { create } from 'zustand';

export interface MessageBanner {
  /** Another one for every banner, also when it says the same. */
  id: number;
  dialogId: number;
  title: string;
  body: string;
  avatarUrl: string | null;
}

interface MessageBannerState {
  current: MessageBanner | null;
  /** Takes the place of the banner on show. */
  push: (banner: Omit<MessageBanner, 'id'>) => void;
  dismiss: () => void;
}

let lastId = 0;

export const useMessageBannerStore = create<MessageBannerState>()((set) => ({
  current: null,
  push: (banner) => {
    lastId += 1;
    set({ current: { ...banner, id: lastId } });
  },
  dismiss: () => set({ current: null }),
}));
