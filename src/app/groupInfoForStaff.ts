/*
 * Gives the group info a loader that resolves only when both the staff section and its Persian
 * texts have arrived.
 */
import { showStaffInGroupInfo } from '@/conversation/group-info/staffPart';
import { needPersianPart } from '@/i18n/translate';

showStaffInGroupInfo(async () => {
  const [{ TrainingConsentSection }] = await Promise.all([
    import('@/admin/training/TrainingConsentSection'),
    needPersianPart('staff'),
  ]);
  return TrainingConsentSection;
});
