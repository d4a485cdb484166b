import { useChatPrefsStore } from '@/preferences/chatPrefsStore';

function cover(): void {
  if (useChatPrefsStore.getState().privacyScreen) document.documentElement.dataset.privacy = 'on';
}

function uncover(): void {
  document.documentElement.dataset.privacy = 'off';
}

function followVisibility(): void {
  if (document.hidden) cover();
  else uncover();
}

/** Blurs the app for passers-by while nobody works in it, for those who asked for that. */
export function watchPrivacyScreen(): () => void {
  window.addEventListener('blur', cover);
  window.addEventListener('focus', uncover);
  document.addEventListener('visibilitychange', followVisibility);
  return () => {
    window.removeEventListener('blur', cover);
    window.removeEventListener('focus', uncover);
    document.removeEventListener('visibilitychange', followVisibility);
  };
}
