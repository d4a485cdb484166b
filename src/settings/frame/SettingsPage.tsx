import './settingsPage.css';
import { useRef, useState } from 'react';
import { Navigate, useNavigate, useParams, useSearchParams } from 'react-router';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { translate, useLanguage } from '@/i18n/translate';
import { useBackToChats } from '@/messaging/dialogs/useBackToChats';
import { SettingsSync } from '@/preferences/sync/SettingsSync';
import { isGoogleReturn } from '@/settings/security/googleReturn';
import { MainNavDock } from '@/ui/controls/MainNavDock';
import { RouteFallback } from '@/ui/controls/RouteFallback';
import { ScreenOnDemand } from '@/ui/controls/ScreenOnDemand';
import { SettingsMenu, SettingsTiles, SimpleSettingsBar } from './SettingsMenu';
import { type StaffSection, sectionFor, withStaffSections } from './sections';
import { useStaffSections } from './useStaffSections';

interface SettingsPageProps {
  /** Their code, and all words in them, are loaded for staff alone. */
  loadStaffSections?: () => Promise<readonly StaffSection[]>;
}

/** Every setting of the account and of this device. A section that was shown stays as it was left. */
export function SettingsPage({ loadStaffSections }: SettingsPageProps) {
  useLanguage();
  const { tab } = useParams();
  const [query] = useSearchParams();
  const navigate = useNavigate();
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const content = useRef<HTMLDivElement>(null);
  const { leave } = useBackToChats();

  const staffSections = useStaffSections(loadStaffSections);
  const sections = withStaffSections(staffSections ?? []);
  const isAwaited =
    staffSections === null && tab !== undefined && !sections.some(({ key }) => key === tab);
  const shown = isAwaited ? undefined : sectionFor(tab, sections, isSimple);
  const [built, setBuilt] = useState<readonly string[]>([]);
  if (shown && !built.includes(shown.key)) setBuilt([...built, shown.key]);

  function open(key: string) {
    // Back leaves the settings, however many sections somebody has looked at.
    navigate(`/settings/${key}`, { replace: true });
    content.current?.scrollTo({ top: 0 });
    // By keyboard, the rest of the menu would stand before what was chosen.
    if (document.activeElement?.matches(':focus-visible')) {
      content.current?.focus({ preventScroll: true });
    }
  }

  // It leads to the settings, and Security alone can say how it went.
  if (isGoogleReturn(query) && tab !== 'security') {
    return <Navigate to={`/settings/security?${query}`} replace />;
  }
  const menu = { sections, shown, onOpen: open, onBack: leave };
  return (
    <div className="settings">
      {/* The frame starts it seconds later: a change made before that would give way to what the server has. */}
      <SettingsSync />
      {isSimple ? <SimpleSettingsBar {...menu} /> : <SettingsMenu {...menu} />}
      <div ref={content} tabIndex={-1} className="pane settings-content outline-none">
        {sections
          .filter((each) => (each.startsAnew ? each === shown : built.includes(each.key)))
          .map((section) => (
            <div key={section.key} className="settings-section" hidden={section !== shown}>
              <ScreenOnDemand
                screen={section.screen}
                meanwhile={
                  section.loadingText ? (
                    <RouteFallback label={translate(section.loadingText)} />
                  ) : null
                }
              />
            </div>
          ))}
        {isAwaited && <RouteFallback label={translate('Loading…')} />}
        {isSimple && shown?.key === 'simple' && <SettingsTiles sections={sections} onOpen={open} />}
      </div>
      <MainNavDock active="settings" />
    </div>
  );
}
