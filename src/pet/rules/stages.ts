import { text } from '@/i18n/text';

const DAY_MS = 86_400_000;

/** Days from 1970 to the date on the local calendar, so that a day begins at local midnight. */
export function zubiDayNumber(time = Date.now()): number {
  const date = new Date(time);
  return Math.floor(Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / DAY_MS);
}

/** The date of a day number at 00:00 UTC, to be formatted in UTC. */
export const dateOfZubiDay = (day: number): Date => new Date(day * DAY_MS);

/** `art` names the pictures of a stage. */
export const zubiStages = [
  { name: text('Egg'), art: 'egg', day: 0 },
  { name: text('Newborn'), art: 'newborn', day: 1 },
  { name: text('Kid'), art: 'kid', day: 3 },
  { name: text('Teen'), art: 'teen', day: 10 },
  { name: text('Young'), art: 'young', day: 30 },
  { name: text('Old'), art: 'old', day: 60 },
  { name: text('Mythic'), art: 'mythic', day: 100 },
] as const;

export type ZubiStage = (typeof zubiStages)[number];

export function zubiStageFor(completedDays: number): ZubiStage {
  return zubiStages.findLast(({ day }) => day <= completedDays) ?? zubiStages[0];
}

export const zubiStanding = (completedDays: number) => ({
  level: Math.floor(completedDays / 5) + 1,
  xp: completedDays * 100,
  stardust: completedDays * 20,
});
