/** Nobody else's device gets a word of it. */
export const areas = import.meta.glob<Record<string, string>>('./fa/staff/*.ts', {
  eager: true,
  import: 'default',
});
