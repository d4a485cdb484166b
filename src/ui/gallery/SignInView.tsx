/*
 * Draws a sign-in screen as a sample, with its texts in the current language. The fields start out
 * filled and the buttons are given no handlers, so the sample shows the look of the screen and
 * signs nobody in.
 */
import { useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/Button';
import { FormField } from '@/ui/FormField';
import { FingerprintIcon } from '@/ui/icons';
import { PasswordInput } from '@/ui/PasswordInput';
import { TextInput } from '@/ui/TextInput';

/**
 * The texts are matched by position: SignInView takes them apart in this order. Both lists need
 * the same seven entries in the same places. They are plain string arrays to the compiler, which
 * does not check their length, and a left out entry would move all later texts one place up.
 */
const words = {
  en: [
    'Welcome back',
    'Your password never leaves this device.',
    'Sign in with fingerprint or face',
    'or',
    'Email address or username',
    'Password',
    'Enter Osmire',
  ],
  fa: [
    'خوش برگشتید',
    'رمز عبورتان هرگز از این دستگاه بیرون نمی‌رود.',
    'ورود با اثر انگشت یا چهره',
    'یا',
    'ایمیل یا نام کاربری',
    'رمز عبور',
    'ورود به اسمایر',
  ],
};

export function SignInView() {
  // Place 3 is `or`, for example, which gives "or" or "یا" between the two rules. A language
  // without a list in `words` would throw here.
  const [title, promise, passkey, or, name, password, enter] = words[useLanguage()];
  return (
    <main className="app-viewport grid place-items-center overflow-y-auto p-4">
      <section className="glass appear grid w-full max-w-105 gap-4 p-7 pt-8">
        <img src="/icon-192.png" alt="" width={52} height={52} className="rounded-lg" />
        <div>
          <h1 className="font-bold text-2xl tracking-tight">{title}</h1>
          <p className="mt-1 text-muted">{promise}</p>
        </div>
        <Button variant="secondary" size="lg" fullWidth leftIcon={<FingerprintIcon />}>
          {passkey}
        </Button>
        <div className="flex items-center gap-3 text-faint text-sm">
          <hr className="flex-1" />
          {or}
          <hr className="flex-1" />
        </div>
        <FormField label={name}>
          <TextInput defaultValue="mina" />
        </FormField>
        <FormField label={password}>
          <PasswordInput defaultValue="correct horse" />
        </FormField>
        <Button size="lg" fullWidth className="mt-1">
          {enter}
        </Button>
      </section>
    </main>
  );
}
