/** Every file of `fa/` holds the texts of one area; a text that two areas show stands in one of them. */
const areas = import.meta.glob<Record<string, string>>('./fa/*.ts', {
  eager: true,
  import: 'default',
});

export const persianTranslations: ReadonlyMap<string, string> = new Map(
  Object.values(areas).flatMap((area) => Object.entries(area)),
);
