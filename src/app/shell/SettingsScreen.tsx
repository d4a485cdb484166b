/*
 * Hands the settings page a loader for the staff sections, so neither their code nor their Persian
 * texts must come with the page.
 */
import { needPersianPart } from '@/i18n/translate';
import { SettingsPage } from '@/settings/frame/SettingsPage';

async function loadStaffSections() {
  const [{ staffSections }] = await Promise.all([
    import('@/app/staff/staffSections'),
    needPersianPart('staff'),
  ]);
  return staffSections;
}

export function SettingsScreen() {
  return <SettingsPage loadStaffSections={loadStaffSections} />;
}
