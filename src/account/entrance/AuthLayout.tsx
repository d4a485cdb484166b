/*
 * Draws the frame around the entrance screens: a brand column that shows from the lg width up, and
 * a main column with the language switch and a panel for the children. AuthLayout reads the
 * language and Simple Mode and passes the mode down, so Brand holds no state of its own. In Simple
 * Mode the brand column keeps the feature titles and drops their longer texts. Outside a secure
 * context a notice takes the place of the children.
 */
import type { ReactNode } from 'react';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { text } from '@/i18n/text';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { Logo } from '@/ui/controls/Logo';
import { Notice } from '@/ui/controls/Notice';
import { AlertIcon, EncryptedIcon, KeyIcon, ZapIcon } from '@/ui/icons';
import { LanguageSwitch } from './LanguageSwitch';

/**
 * Built once, when the module loads, so translate waits until Brand renders: called here, it would
 * fix the language of the first load. A title is also the React key of its row, so no two may be
 * equal.
 */
const features = [
  {
    Icon: EncryptedIcon,
    title: text('Encrypted conversations'),
    body: text(
      'Compatible direct and private-group text and media are sealed before upload. Channels and routing metadata remain server-visible.',
    ),
  },
  {
    Icon: KeyIcon,
    title: text('Zero-knowledge login'),
    body: text('SRP means your password never travels the wire — not even hashed.'),
  },
  {
    Icon: ZapIcon,
    title: text('Realtime, everywhere'),
    body: text('Instant delivery, typing, and read receipts over a single secure socket.'),
  },
];

/**
 * Below the lg width this is still rendered and only hidden by CSS. Its rows appear one after
 * another: the delay is 240 ms plus 130 ms for each place, so the three start at 240, 370 and 500
 * ms.
 */
function Brand({ isSimple }: { isSimple: boolean }) {
  // A year is no quantity: with grouping, 2031 would read 2,031 in English.
  const year = formatNumber(new Date().getFullYear(), { useGrouping: false });
  return (
    <aside className="hidden max-w-[34rem] flex-col justify-between gap-12 py-12 lg:flex">
      <Logo size={40} />
      <div>
        {!isSimple && (
          <p className="mb-4 font-semibold text-accent-ink text-sm">{translate('Osmire Chat')}</p>
        )}
        <p className="font-bold text-[2.6rem] leading-[1.06] xl:text-[3.25rem] tracking-[-0.035em] rtl:leading-[1.3] rtl:tracking-normal">
          {isSimple ? (
            translate('Stay in touch, simply.')
          ) : (
            <>
              {translate("Tomorrow's privacy.")}
              <span className="block text-accent-ink">{translate('Real-time speed.')}</span>
            </>
          )}
        </p>
        {!isSimple && (
          <p className="mt-5 max-w-[30rem] text-pretty text-lg text-muted">
            {translate(
              'Socket-native messaging with P-256/AES-GCM protection for direct chats — fast, explicit, and honest about its boundaries.',
            )}
          </p>
        )}
        <ul className="mt-10 grid gap-6">
          {features.map(({ Icon, title, body }, place) => (
            <li
              key={title}
              className="appear flex items-start gap-4"
              style={{ animationDelay: `${240 + place * 130}ms` }}
            >
              <span className="grid size-11 shrink-0 place-items-center rounded-md bg-accent/14 text-accent-ink">
                <Icon size={20} />
              </span>
              <div className={isSimple ? 'self-center' : undefined}>
                <p className="font-semibold">{translate(title)}</p>
                {!isSimple && <p className="mt-0.5 text-muted text-sm">{translate(body)}</p>}
              </div>
            </li>
          ))}
        </ul>
      </div>
      <p className="text-faint text-sm">{translate('© {0} Osmire', [year])}</p>
    </aside>
  );
}

/** Frames sign-in and registration: what Osmire is on one side, what there is to do on the other. */
export function AuthLayout({ children }: { children: ReactNode }) {
  // Called for its effect, not its value: a change of language renders this component again, and
  // with it Brand, which has no such call of its own.
  useLanguage();
  const isSimple = useEasyModeStore((state) => state.enabled);
  // Outside a secure context the children are not mounted at all, so no form starts work that
  // needs crypto.subtle, which browsers withhold there. Localhost counts as secure even over plain
  // HTTP.
  return (
    <div className="app-viewport overflow-y-auto">
      {/* On a phone the offer to install lies over the end, where the way to a new account is found. */}
      <div className="max-sm:[:root:has([data-install-card])_&]:pb-40 mx-auto flex min-h-full max-w-[76rem] justify-center gap-16 px-[min(1rem,4vw)] pt-safe pb-safe sm:px-8 lg:justify-between xl:gap-24">
        <Brand isSimple={isSimple} />
        <main className="flex w-full max-w-[27.5rem] flex-col py-6 sm:justify-center lg:py-10">
          <div className="mb-4 flex flex-wrap items-center justify-between gap-3 px-1 lg:justify-end">
            <Logo size={36} className="lg:hidden" />
            <LanguageSwitch />
          </div>
          <div className="glass px-[min(1.25rem,5vw)] py-6 sm:p-8">
            {isSecureContext ? (
              children
            ) : (
              <Notice
                tone="danger"
                icon={<AlertIcon />}
                title={translate('This page is not secure')}
              >
                {translate(
                  'Osmire needs HTTPS or localhost: without them the browser keeps no keys, and nothing can be encrypted.',
                )}
              </Notice>
            )}
          </div>
        </main>
      </div>
    </div>
  );
}
