// What a build is told by its environment. README.md explains each setting.

function isOn(value: string | undefined): boolean {
  return value === '1' || value?.toLowerCase() === 'true';
}

function list(value: string | undefined): string[] {
  return (value ?? '').split(/[\s,]+/).filter(Boolean);
}

/** Whether a new session waits for a confirmed audit of the key directory. */
export const keyTransparencyEnforced = isOn(import.meta.env.VITE_KEY_TRANSPARENCY_ENFORCED);
/** Whether a group without a verified membership history is refused. */
export const strictGroupVerification = isOn(import.meta.env.VITE_STRICT_GROUP_VERIFICATION);

/** The host whose failures send people elsewhere, and the origin that they are sent to. Both may be missing. */
export const primaryHost: string = import.meta.env.VITE_PRIMARY_HOST ?? '';
export const failoverOrigin: string = (import.meta.env.VITE_FAILOVER_ORIGIN ?? '').replace(
  /\/+$/,
  '',
);

/** Pages of the product's website. Where none are set, the app's own page says the same in short. */
export const termsPage: string = import.meta.env.VITE_TERMS_PAGE || '/rules.html#terms';
export const privacyPage: string = import.meta.env.VITE_PRIVACY_PAGE || '/rules.html#privacy';
/** Empty where there is no Android app to offer. */
export const androidAppPage: string = import.meta.env.VITE_ANDROID_APP_PAGE || '';

/** Telegram's own script, which whoever runs Osmire puts among the assets. */
export const telegramScript: string =
  import.meta.env.VITE_TELEGRAM_SCRIPT || '/assets/telegram-web-app.js';

/** Public servers that tell a device its own address, for calls while Osmire's server names none. */
export const publicStunServers: string[] = list(
  import.meta.env.VITE_STUN_SERVERS || 'stun:stun.l.google.com:19302 stun:stun1.l.google.com:19302',
);

/**
 * Where the page of the human check may hand its token to besides its own origin: domains of development
 * tunnels, and one origin on this machine. A production build has none.
 */
export const humanCheckTunnelDomains = import.meta.env.PROD
  ? []
  : list(import.meta.env.VITE_HUMAN_CHECK_TUNNELS);
export const humanCheckLocalOrigin = import.meta.env.PROD
  ? ''
  : (import.meta.env.VITE_HUMAN_CHECK_LOCAL_ORIGIN ?? '');

/** Only the word "true" switches a feature on. */
function readBuildFlag(value: unknown, fallback: boolean): boolean {
  if (value === undefined || value === '') return fallback;
  return value === true || String(value).trim().toLowerCase() === 'true';
}

/** The AI features that a build offers: on the device, by the server, and by a provider of one's own. */
export const aiBuildFlags = Object.freeze({
  localAi: readBuildFlag(import.meta.env.VITE_LOCAL_AI, false),
  legacyRemoteAi: readBuildFlag(import.meta.env.VITE_LEGACY_REMOTE_AI, false),
  legacyDirectProviderAi: readBuildFlag(import.meta.env.VITE_LEGACY_DIRECT_PROVIDER_AI, false),
});
