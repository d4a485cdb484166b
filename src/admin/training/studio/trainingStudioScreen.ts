import { LazyScreen } from '@/ui/controls/ScreenOnDemand';

/** The settings and the console of the administration both show it. */
export const trainingStudioScreen = new LazyScreen(
  async () => (await import('./FineTuneDatasetStudio')).FineTuneDatasetStudio,
  'staff',
);
