import type { DeviceContext } from '@/contract/ai';

const CLOCK_INTERVAL = 60_000;

/** Not every browser tells of its battery. */
interface BatteryManager extends EventTarget {
  /** From 0 to 1. */
  level: number;
  charging: boolean;
}

declare global {
  interface Navigator {
    getBattery?: () => Promise<BatteryManager>;
  }
}

/** One's own camera is shown so. Whoever is in a call is heard as well, by an element for that. */
const isSilentPicture = ({ srcObject, muted }: HTMLMediaElement) => srcObject !== null && muted;

function playingMedia(): HTMLMediaElement[] {
  const media = document.querySelectorAll<HTMLMediaElement>('audio, video');
  return [...media].filter(
    (element) =>
      !element.paused &&
      !element.ended &&
      element.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA &&
      !isSilentPicture(element),
  );
}

function readClock(): Pick<DeviceContext, 'localTime' | 'timezone'> {
  const now = new Date();
  const two = (part: number) => String(part).padStart(2, '0');
  const date = [now.getFullYear(), two(now.getMonth() + 1), two(now.getDate())].join('-');
  return {
    localTime: `${date} ${two(now.getHours())}:${two(now.getMinutes())}`,
    timezone: Intl.DateTimeFormat().resolvedOptions().timeZone || 'local',
  };
}

/** Calls `onChange` at once and with every change, until the returned function is called. */
export function watchDeviceContext(onChange: (context: DeviceContext) => void): () => void {
  const watching = new AbortController();
  const { signal } = watching;
  let context: DeviceContext = {
    batteryPercent: null,
    charging: null,
    mediaPlaying: false,
    ...readClock(),
  };
  const update = (changes: Partial<DeviceContext>) => {
    context = { ...context, ...changes };
    onChange(context);
  };
  const readMoment = () => {
    const playing = playingMedia();
    for (const element of playing) {
      // What leaves the page while it plays, as with its conversation, tells only itself that it has stopped.
      element.addEventListener('pause', readMoment, { once: true, signal });
    }
    update({ ...readClock(), mediaPlaying: playing.length > 0 });
  };
  readMoment();
  const timer = setInterval(readMoment, CLOCK_INTERVAL);
  // This event does not bubble.
  document.addEventListener('play', readMoment, { capture: true, signal });
  const watchBattery = (battery: BatteryManager) => {
    if (signal.aborted) return;
    const read = () =>
      update({ batteryPercent: Math.round(battery.level * 100), charging: battery.charging });
    battery.addEventListener('levelchange', read, { signal });
    battery.addEventListener('chargingchange', read, { signal });
    read();
  };
  navigator.getBattery?.().then(watchBattery, () => undefined);

  return () => {
    watching.abort();
    clearInterval(timer);
  };
}

const known = (value: boolean | null) => (value === null ? 'x' : Number(value));

/** Stays the same as long as nothing has changed that is worth another line. */
export function contextKey(context: DeviceContext): string {
  const { batteryPercent, charging, mediaPlaying, localTime, timezone } = context;
  return [
    batteryPercent === null ? 'x' : Math.floor(batteryPercent / 5) * 5,
    known(charging),
    known(mediaPlaying),
    localTime.slice(0, 'YYYY-MM-DD HH'.length),
    timezone,
  ].join(':');
}
