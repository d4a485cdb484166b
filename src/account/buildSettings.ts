function list(setting: string | undefined): string[] {
  return (setting ?? '').split(/[\s,]+/).filter(Boolean);
}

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

/** Pages of the product's website. Where none are set, the app's own page says the same in short. */
export const termsPage: string = import.meta.env.VITE_TERMS_PAGE || '/rules.html#terms';
export const privacyPage: string = import.meta.env.VITE_PRIVACY_PAGE || '/rules.html#privacy';
/** Empty where there is no Android app to offer. */
export const androidAppPage: string = import.meta.env.VITE_ANDROID_APP_PAGE || '';
