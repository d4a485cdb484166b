import { text } from '@/i18n/text';
import { LazyScreen } from '@/ui/controls/ScreenOnDemand';
import {
  AiIcon,
  BellIcon,
  type IconComponent,
  KeyIcon,
  LanguageIcon,
  LockIcon,
  PaletteIcon,
  PersonIcon,
  SecurityIcon,
  SimpleModeIcon,
  ZapIcon,
} from '@/ui/icons';
import { SimpleModeToggle } from './SimpleModeToggle';

export interface SettingsEntry {
  /** Its place in the address: `/settings/key`. */
  key: string;
  /** In English, as the next one. */
  label: string;
  /** On its tile in Simple Mode, where that is plainer. */
  simpleLabel?: string;
  Icon: IconComponent;
  screen: LazyScreen;
  /** In English: says while its code is loading what will be there. */
  loadingText?: string;
  /** Simple Mode shows its tile in the accent. */
  isHighlighted?: boolean;
  /** Whoever comes back to it finds nothing of what was there. */
  startsAnew?: boolean;
}

/** For owners and admins of the platform. Even its name is loaded for them alone. */
export interface StaffSection extends SettingsEntry {
  /** The key of the section that it follows. */
  after: string;
}

/** In their order on the screen. The code of a section loads when it is first shown. */
const settingsSections: readonly SettingsEntry[] = [
  {
    key: 'simple',
    label: text('Simple Mode'),
    Icon: SimpleModeIcon,
    screen: new LazyScreen(async () => SimpleModeToggle),
  },
  {
    key: 'profile',
    label: text('Profile'),
    Icon: PersonIcon,
    screen: new LazyScreen(
      async () => (await import('@/settings/profile/ProfileSettings')).ProfileSettings,
    ),
  },
  {
    key: 'ai',
    label: text('AI'),
    Icon: AiIcon,
    isHighlighted: true,
    screen: new LazyScreen(async () => (await import('@/settings/ai/AiSettings')).AiSettings),
  },
  {
    key: 'language',
    label: text('Language'),
    Icon: LanguageIcon,
    screen: new LazyScreen(
      async () => (await import('@/settings/appearance/LanguageSettings')).LanguageSettings,
    ),
  },
  {
    key: 'appearance',
    label: text('Appearance'),
    Icon: PaletteIcon,
    screen: new LazyScreen(
      async () => (await import('@/settings/appearance/AppearanceSettings')).AppearanceSettings,
    ),
  },
  {
    key: 'performance',
    label: text('Performance'),
    simpleLabel: text('Speed'),
    Icon: ZapIcon,
    screen: new LazyScreen(
      async () => (await import('@/settings/privacy/PerformanceSettings')).PerformanceSettings,
    ),
  },
  {
    key: 'security',
    label: text('Security'),
    Icon: SecurityIcon,
    screen: new LazyScreen(
      async () => (await import('@/settings/security/SecuritySettings')).SecuritySettings,
    ),
  },
  {
    key: 'privacy',
    label: text('Privacy'),
    Icon: LockIcon,
    screen: new LazyScreen(
      async () => (await import('@/settings/privacy/PrivacySettings')).PrivacySettings,
    ),
  },
  {
    key: 'notifications',
    label: text('Notifications'),
    simpleLabel: text('Alerts'),
    Icon: BellIcon,
    screen: new LazyScreen(
      async () =>
        (await import('@/settings/notifications/NotificationSettings')).NotificationSettings,
    ),
  },
  {
    key: 'account',
    label: text('Account'),
    Icon: KeyIcon,
    screen: new LazyScreen(
      async () => (await import('@/settings/account/AccountSettings')).AccountSettings,
    ),
  },
];

export function withStaffSections(staff: readonly StaffSection[]): readonly SettingsEntry[] {
  return settingsSections.flatMap((entry) => [
    entry,
    ...staff.filter(({ after }) => after === entry.key),
  ]);
}

/** Former names of sections, which links may still have. */
const formerKeys: Readonly<Record<string, string>> = { 'ai-privacy': 'ai' };

/** The section that an address asks for. Without one that this person may see, the first of their mode. */
export function sectionFor<Entry extends Pick<SettingsEntry, 'key'>>(
  tab: string | undefined,
  visible: readonly Entry[],
  isSimple: boolean,
): Entry | undefined {
  const key = tab === undefined ? undefined : (formerKeys[tab] ?? tab);
  const [simpleMode, firstOther] = visible;
  return visible.find((entry) => entry.key === key) ?? (isSimple ? simpleMode : firstOther);
}
