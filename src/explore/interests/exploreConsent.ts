import * as v from 'valibot';
import { safeStorage } from '@/lib/storage';

/** How far Explore may go by what somebody cares for. Stays on the device; only topics and sites are sent. */
export interface ExploreConsent {
  /**
   * No choice yet; a general feed; interests chosen by hand; or, besides those, what the device finds in the
   * person's own messages.
   */
  mode: 'pending' | 'declined' | 'manual' | 'local';
  topics: string[];
  /** Hosts that the feed is limited to; none: all. */
  referenceSites: string[];
  language?: string;
  /** Look for topics once a day. */
  dailyLocalAnalysis?: boolean;
  /** When it has last looked, as an ISO date. */
  lastLocalAnalysisAt?: string;
  /** What it has found then: the other topics were picked by hand. */
  automaticTopics?: string[];
  /**
   * Present while the person has not yet seen what was found in their messages: only these topics may leave the
   * device until then.
   */
  confirmedTopics?: string[];
}

export const MOST_TOPICS = 12;
export const MOST_REFERENCE_SITES = 30;

const CONSENT_KEY = 'osmire.explore.consent.v2.';
const LEGACY_CONSENT_KEY = 'osmire.explore.consent.v1.';

const topicLabel = /^[\p{L}\p{Nd}][\p{L}\p{M}\p{Nd}\u200c &+._/():!-]{0,59}$/u;
const languageTag = /^[a-z]{2,3}(?:-[a-zA-Z0-9]{2,8}){0,2}$/;
const hostLabel = '[a-z0-9](?:[a-z0-9-]{0,61}[a-z0-9])';
const publicHost = new RegExp(`^(?:${hostLabel}?\\.)+${hostLabel}$`);
const addressOrPrivateHost = /^\d{1,3}(?:\.\d{1,3}){3}$|\.(?:local|internal)$/;

export function isValidTopicLabel(value: unknown): value is string {
  return typeof value === 'string' && topicLabel.test(value);
}

/** The bare host of an address as people type it; undefined when it is none that everybody can reach. */
export function normalizeReferenceSite(value: unknown): string | undefined {
  if (typeof value !== 'string') return undefined;
  const host = value
    .trim()
    .toLowerCase()
    .replace(/^https?:\/\//, '')
    .replace(/^[^/@]*@/, '')
    .replace(/[/?#:].*$/s, '')
    .trim()
    .replace(/^www\./, '')
    .replace(/^\.+|\.+$/g, '');
  const isAccepted =
    host.length >= 3 &&
    host.length <= 100 &&
    publicHost.test(host) &&
    !addressOrPrivateHost.test(host);
  return isAccepted ? host : undefined;
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

export const validTopics = (topics: unknown): string[] =>
  listOf(topics).filter(isValidTopicLabel).slice(0, MOST_TOPICS);

export const distinctTopics = (topics: readonly string[]): string[] =>
  validTopics([...new Set(topics)]);

export function validReferenceSites(sites: unknown): string[] {
  const hosts = listOf(sites).flatMap((site) => normalizeReferenceSite(site) ?? []);
  return [...new Set(hosts)].slice(0, MOST_REFERENCE_SITES);
}

export const isPersonalised = ({ mode }: ExploreConsent): boolean =>
  mode === 'manual' || mode === 'local';

/** The only topics that may be sent to the server. */
export function feedTopics(consent: ExploreConsent): string[] {
  return isPersonalised(consent) ? (consent.confirmedTopics ?? consent.topics) : [];
}

/**
 * The person has still to say what to show, or whether what was found may be used. Each visit to Explore begins with
 * `ExploreConsentModal` while this holds.
 */
export function isChoiceOpen({ mode, confirmedTopics }: ExploreConsent): boolean {
  return mode === 'pending' || confirmedTopics !== undefined;
}

const DAY = 86_400_000;

export function isDailyAnalysisDue(consent: ExploreConsent, now = Date.now()): boolean {
  const { mode, dailyLocalAnalysis, lastLocalAnalysisAt = '' } = consent;
  const age = now - Date.parse(lastLocalAnalysisAt);
  // Neither a missing date nor one in the future says anything.
  return mode === 'local' && dailyLocalAnalysis === true && !(age >= 0 && age < DAY);
}

export const noChoiceYet: ExploreConsent = { mode: 'pending', topics: [], referenceSites: [] };

const storedText = (pattern: RegExp) =>
  v.fallback(v.optional(v.pipe(v.string(), v.regex(pattern))), undefined);

const storedConsent = v.object({
  mode: v.picklist(['declined', 'manual', 'local']),
  topics: v.optional(v.unknown()),
  referenceSites: v.optional(v.unknown()),
  language: storedText(languageTag),
  dailyLocalAnalysis: v.optional(v.unknown()),
  lastLocalAnalysisAt: v.fallback(
    v.optional(
      v.pipe(
        v.string(),
        v.check((moment) => !Number.isNaN(Date.parse(moment))),
      ),
    ),
    undefined,
  ),
  automaticTopics: v.optional(v.unknown()),
  confirmedTopics: v.optional(v.unknown()),
});

const parsed = (key: string): unknown => JSON.parse(safeStorage.get(key) ?? 'null');

/** What the device keeps for this account, without anything that has become invalid. */
export function loadExploreConsent(userId: number | undefined): ExploreConsent {
  if (userId === undefined) return noChoiceYet;
  try {
    const stored = parsed(CONSENT_KEY + userId);
    if (stored === null) {
      const legacy = v.parse(
        v.object({ topics: v.optional(v.unknown()) }),
        parsed(LEGACY_CONSENT_KEY + userId),
      );
      return { ...noChoiceYet, topics: validTopics(legacy.topics) };
    }
    const record = v.parse(storedConsent, stored);
    const { mode, language, lastLocalAnalysisAt } = record;
    return {
      mode,
      topics: mode === 'declined' ? [] : validTopics(record.topics),
      referenceSites: validReferenceSites(record.referenceSites),
      language,
      dailyLocalAnalysis: mode === 'local' && record.dailyLocalAnalysis === true,
      lastLocalAnalysisAt,
      automaticTopics: validTopics(record.automaticTopics),
      confirmedTopics:
        mode === 'local' && Array.isArray(record.confirmedTopics)
          ? validTopics(record.confirmedTopics)
          : undefined,
    };
  } catch {
    return noChoiceYet;
  }
}

export const isConsentKeyOf = (userId: number, key: string) => key === CONSENT_KEY + userId;

export function storeExploreConsent(userId: number, consent: ExploreConsent): void {
  // An older choice would come back with the next start.
  if (!safeStorage.set(CONSENT_KEY + userId, JSON.stringify(consent))) {
    safeStorage.remove(CONSENT_KEY + userId);
  }
}
