import { useEffect, useState } from 'react';
import { getAdminMe } from '@/ai/staffRecord';
import type { StaffRecord } from '@/contract/admin';
import { translate, useLanguage } from '@/i18n/translate';
import { SettingsSection } from '@/ui/forms/SettingsSection';

/** The console of those who run the server. */
export function AdminPanel() {
  useLanguage();
  const [staff, setStaff] = useState<StaffRecord | null>(null);
  useEffect(() => {
    getAdminMe().then(setStaff, () => setStaff(null));
  }, []);
  return (
    <SettingsSection title={translate('Administration')}>
      {staff ? `@${staff.username}` : translate('This area is only available to platform staff.')}
    </SettingsSection>
  );
}
