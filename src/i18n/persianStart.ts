/** What the first screens show. Whoever reads Persian waits for it at every start. */
export const areas = import.meta.glob<Record<string, string>>('./fa/start/*.ts', {
  eager: true,
  import: 'default',
});
