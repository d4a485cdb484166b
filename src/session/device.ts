import { safeStorage } from '@/lib/storage';

const DEVICE_ID_KEY = 'osmire.deviceId';

// Where storage is blocked, the id holds at least for the life of the page.
let unstoredId: string | null = null;

export function getDeviceId(): string {
  const stored = safeStorage.get(DEVICE_ID_KEY) || unstoredId;
  if (stored) return stored;
  const created = crypto.randomUUID();
  if (!safeStorage.set(DEVICE_ID_KEY, created)) unstoredId = created;
  return created;
}

type Names = readonly (readonly [pattern: RegExp, name: string])[];

// The first match counts: Edge and Opera also say "Chrome", and all of them say "Safari".
const browsers: Names = [
  [/Edg\//, 'Edge'],
  [/OPR\//, 'Opera'],
  [/Chrome\//, 'Chrome'],
  [/Firefox\//, 'Firefox'],
  [/Safari\//, 'Safari'],
];

// An iPhone says "like Mac OS X", and Android says "Linux".
const systems: Names = [
  [/Windows/, 'Windows'],
  [/iPhone|iPad|iPod/, 'iOS'],
  [/Macintosh|Mac OS/, 'macOS'],
  [/Android/, 'Android'],
  [/Linux/, 'Linux'],
];

function firstMatch(names: Names, userAgent: string, otherwise: string): string {
  return names.find(([pattern]) => pattern.test(userAgent))?.[1] ?? otherwise;
}

export function getDeviceLabel(userAgent = navigator.userAgent): string {
  return `${firstMatch(browsers, userAgent, 'Browser')} on ${firstMatch(systems, userAgent, 'Web')}`;
}

export function isE2eeSupported(): boolean {
  return (
    typeof crypto !== 'undefined' && Boolean(crypto.subtle) && typeof indexedDB !== 'undefined'
  );
}
