/** The host whose failures send people elsewhere, and the origin that they are sent to. Both may be missing. */
export const primaryHost: string = import.meta.env.VITE_PRIMARY_HOST ?? '';
export const failoverOrigin: string = (import.meta.env.VITE_FAILOVER_ORIGIN ?? '').replace(
  /\/+$/,
  '',
);
