/*
 * Tells what the AI reads and asks for consent to it, with links to the terms and the privacy
 * page. The state of the box belongs to the parent, which passes `accepted` and hears of each
 * change through `onChange`. Since the box is `required`, the browser's own validation holds back
 * a form around it until it is ticked.
 */
import { useId } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { privacyPage, termsPage } from '@/lib/buildSettings';
import { Checkbox } from './Checkbox';

interface AccountAiConsentNoticeProps {
  accepted: boolean;
  onChange: (accepted: boolean) => void;
  /** Adds the account rules to the sentence that is agreed to. */
  signup?: boolean;
}

export function AccountAiConsentNotice({
  accepted,
  onChange,
  signup = false,
}: AccountAiConsentNoticeProps) {
  useLanguage();
  // Ties the explanation to the box, so that a screen reader reads out what is agreed to. A
  // generated id stays unique when the notice is on the page twice.
  const noticeId = useId();
  // Built on each render, so the labels are translated anew. The address is also the key in the
  // list, so the two must differ.
  const links = [
    { address: termsPage, label: translate('Terms') },
    { address: privacyPage, label: translate('Privacy') },
  ];
  return (
    <div className="grid gap-2.5 rounded-md bg-foreground/5 p-3.5 text-sm">
      <p id={noticeId} className="text-muted">
        {translate(
          'Osmire AI works across all your chats for answers, reminders and summaries. Relevant message text, including decrypted private messages, may be sent to our AI service. Turn it off in Settings anytime.',
        )}
      </p>
      <Checkbox
        required
        aria-describedby={noticeId}
        className="font-medium"
        checked={accepted}
        onChange={onChange}
      >
        {signup
          ? translate('I accept the account rules and allow Osmire AI in all my chats.')
          : translate('I allow Osmire AI in all my chats.')}
      </Checkbox>
      <p className="flex gap-4">
        {links.map(({ address, label }) => (
          <a
            key={address}
            href={address}
            target="_blank"
            rel="noreferrer"
            className="-my-1.5 py-1.5 font-semibold text-accent-ink hover:underline"
          >
            {label}
          </a>
        ))}
      </p>
    </div>
  );
}
