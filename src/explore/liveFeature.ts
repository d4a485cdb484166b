import { onJournal } from '@/messaging/sync/journalHandlers';

onJournal('explore.purged', (_, { postIds }) => {
  const detail = [postIds].flat().filter((id) => typeof id === 'string');
  if (detail.length > 0) {
    window.dispatchEvent(new CustomEvent('osmire:explore-purged', { detail }));
  }
});
