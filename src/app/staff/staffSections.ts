import { trainingStudioScreen } from '@/admin/training/studio/trainingStudioScreen';
import { text } from '@/i18n/text';
import type { StaffSection } from '@/settings/frame/sections';
import { LazyScreen } from '@/ui/controls/ScreenOnDemand';
import { StaffIcon, TrainingIcon } from '@/ui/icons';

/** What those who run the server find among their settings. */
export const staffSections: readonly StaffSection[] = [
  {
    key: 'training',
    after: 'ai',
    label: text('Training studio'),
    loadingText: text('Loading dataset studio…'),
    Icon: TrainingIcon,
    screen: trainingStudioScreen,
    startsAnew: true,
  },
  {
    key: 'admin',
    after: 'account',
    label: text('Administration'),
    loadingText: text('Loading administration…'),
    Icon: StaffIcon,
    screen: new LazyScreen(async () => (await import('@/admin/AdminPanel')).AdminPanel, 'staff'),
  },
];
