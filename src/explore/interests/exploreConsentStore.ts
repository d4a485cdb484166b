import { create } from 'zustand';
import { useAuthStore } from '@/session/authStore';
import { readCachedUser } from '@/session/cachedUser';
import {
  distinctTopics,
  type ExploreConsent,
  isConsentKeyOf,
  isPersonalised,
  loadExploreConsent,
  storeExploreConsent,
  validReferenceSites,
  validTopics,
} from './exploreConsent';

/** `referenceSites` and `language` stay as they are when left out; everything else left out is cleared. */
type ConsentChange = Omit<ExploreConsent, 'referenceSites'> &
  Partial<Pick<ExploreConsent, 'referenceSites'>>;

interface ExploreConsentState {
  /** Of who is signed in; of who was last, until the sign-in is restored. */
  value: ExploreConsent;
  set: (record: ConsentChange) => void;
}

const ownerId = () => (useAuthStore.getState().user ?? readCachedUser())?.id;

function normalised(record: ConsentChange, current: ExploreConsent): ExploreConsent {
  const { mode } = record;
  return {
    mode,
    topics: isPersonalised({ ...current, mode }) ? distinctTopics(record.topics) : [],
    referenceSites:
      'referenceSites' in record
        ? validReferenceSites(record.referenceSites)
        : current.referenceSites,
    language: record.language ?? current.language,
    dailyLocalAnalysis: mode === 'local' && record.dailyLocalAnalysis === true,
    lastLocalAnalysisAt: record.lastLocalAnalysisAt,
    automaticTopics: validTopics(record.automaticTopics),
    confirmedTopics:
      mode === 'local' && record.confirmedTopics ? validTopics(record.confirmedTopics) : undefined,
  };
}

export const useExploreConsent = create<ExploreConsentState>()((set, get) => ({
  value: loadExploreConsent(ownerId()),
  set: (record) => {
    const userId = ownerId();
    // Whoever is leaving may be deleting the account: nothing of it may be written again.
    if (userId === undefined || useAuthStore.getState().isInvalidated) return;
    const value = normalised(record, get().value);
    set({ value });
    storeExploreConsent(userId, value);
  },
}));

export const setExploreConsent = (record: ConsentChange) =>
  useExploreConsent.getState().set(record);

const reload = () => useExploreConsent.setState({ value: loadExploreConsent(ownerId()) });

useAuthStore.subscribe(({ user }, before) => {
  if (user?.id !== before.user?.id) reload();
});

window.addEventListener('storage', ({ key }) => {
  const userId = ownerId();
  if (key === null || (userId !== undefined && isConsentKeyOf(userId, key))) reload();
});
