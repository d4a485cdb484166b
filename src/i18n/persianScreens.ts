/**
 * Gathers the tables directly in `fa/`, not those in its subfolders.
 */
export const areas = import.meta.glob<Record<string, string>>('./fa/*.ts', {
  eager: true,
  import: 'default',
});
