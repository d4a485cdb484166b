/*
 * Renders a page of the interface's controls in their variants, sizes and states, so that they can
 * be looked at side by side. `ControlsView` lays out one group for each family, and some of the
 * sample words follow the current language through `words`. The samples need no data from outside:
 * `States` and `SampleDialog` hold what little state there is, and their buttons at most open
 * something or show a toast. A dialog can also stand open from the start, through the `dialog`
 * parameter of the address.
 */
import { type ReactNode, useState } from 'react';
import { useLanguage } from '@/i18n/translate';
import { Avatar } from '@/ui/controls/Avatar';
import { Badge, type BadgeProps } from '@/ui/controls/Badge';
import { Button, type ButtonProps } from '@/ui/controls/Button';
import { CountBadge } from '@/ui/controls/CountBadge';
import { EmptyState } from '@/ui/controls/EmptyState';
import { ErrorBoundary } from '@/ui/controls/ErrorBoundary';
import { IconButton, type IconButtonProps } from '@/ui/controls/IconButton';
import { MainNavDock } from '@/ui/controls/MainNavDock';
import { PersonName } from '@/ui/controls/PersonName';
import { PlatformRoleBadge } from '@/ui/controls/PlatformRoleBadge';
import { ProgressBar } from '@/ui/controls/ProgressBar';
import { ProgressRing } from '@/ui/controls/ProgressRing';
import { QrCode } from '@/ui/controls/QrCode';
import { Skeleton } from '@/ui/controls/Skeleton';
import { Spinner } from '@/ui/controls/Spinner';
import { Checkbox } from '@/ui/forms/Checkbox';
import { FormField } from '@/ui/forms/FormField';
import { PasswordInput } from '@/ui/forms/PasswordInput';
import { Switch } from '@/ui/forms/Switch';
import { TextArea } from '@/ui/forms/TextArea';
import { TextInput } from '@/ui/forms/TextInput';
import * as icons from '@/ui/icons';
import type { DialogProps } from '@/ui/overlays/Dialog';
import { DropdownMenu } from '@/ui/overlays/DropdownMenu';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';

/**
 * `as const` keeps the literal types, so that a name can be passed on as a `variant`, `role` or
 * `tone`; a plain array would widen them to `string`. A new variant appears on the page only once
 * it is added to its list.
 */
const buttonVariants = ['primary', 'secondary', 'outline', 'ghost', 'subtle', 'danger'] as const;
const iconVariants = ['ghost', 'surface', 'accent', 'danger'] as const;
const roles = ['owner', 'admin'] as const;
const badgeTones = ['neutral', 'accent', 'success', 'danger', 'warning'] as const;
/**
 * Taken from the same namespace that `Icons` walks through, so one import serves both.
 */
const { BellIcon, PlusIcon, SearchIcon, SendIcon, TrashIcon, MoreIcon, KeyIcon } = icons;

/**
 * Indexed with what `useLanguage` returns, so a language needs an entry here with the same keys,
 * or the destructuring in the groups fails.
 */
const words = {
  en: {
    send: 'Send',
    name: 'Your name',
    hint: 'Shown to your contacts.',
    long: 'A note to yourself',
  },
  fa: {
    send: 'ارسال',
    name: 'نام شما',
    hint: 'به مخاطبانتان نشان داده می‌شود.',
    long: 'یادداشتی برای خودتان',
  },
};

function Group({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="glass grid content-start gap-4 p-5">
      <h2 className="font-semibold text-muted text-sm">{title}</h2>
      {children}
    </section>
  );
}

const Line = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-wrap items-center gap-3">{children}</div>
);

/**
 * Draws one row for each of the six variants: three sizes, the icon size, loading and disabled, so
 * 36 buttons. Below stand three rows of `IconButton`, one for each size, with four variants, an
 * active one and a disabled one. A button that holds only an icon has no text to be named by,
 * hence its `aria-label` or `label`.
 */
function Buttons() {
  const { send } = words[useLanguage()];
  // Typed by the prop itself, as the literals would otherwise widen to `string` and not fit
  // `size`.
  const sizes: ButtonProps['size'][] = ['sm', 'md', 'lg'];
  return (
    <Group title="Button, IconButton">
      {buttonVariants.map((variant) => (
        <Line key={variant}>
          {sizes.map((size) => (
            <Button key={size} variant={variant} size={size} rightIcon={<SendIcon />}>
              {send}
            </Button>
          ))}
          <Button variant={variant} size="icon" aria-label={send}>
            <PlusIcon />
          </Button>
          <Button variant={variant} loading>
            {send}
          </Button>
          <Button variant={variant} disabled>
            {send}
          </Button>
        </Line>
      ))}
      {(['sm', 'md', 'lg'] as IconButtonProps['size'][]).map((size) => (
        <Line key={size}>
          {iconVariants.map((variant) => (
            <IconButton key={variant} label="Notify" variant={variant} size={size}>
              <BellIcon />
            </IconButton>
          ))}
          <IconButton label="Notify" size={size} active>
            <BellIcon />
          </IconButton>
          <IconButton label="Notify" size={size} disabled>
            <BellIcon />
          </IconButton>
        </Line>
      ))}
    </Group>
  );
}

/**
 * The inputs keep their own text: `defaultValue` sets only what stands there first, and no state
 * follows the typing. The second field has a hint and an error at once, to show what `FormField`
 * makes of both. The disabled input stands outside a `FormField` and so needs an `aria-label`. The
 * `select` is the plain element, which takes its looks from the `field` class alone.
 */
function Fields() {
  const { name, hint, long } = words[useLanguage()];
  return (
    <Group title="FormField, TextInput, PasswordInput, TextArea">
      <FormField label={name} hint={hint} required>
        <TextInput placeholder={name} />
      </FormField>
      <FormField label={name} hint={hint} error="This name is taken.">
        <TextInput defaultValue="mina" leftIcon={<SearchIcon />} />
      </FormField>
      <FormField label="Password">
        <PasswordInput defaultValue="correct horse" leftIcon={<KeyIcon />} />
      </FormField>
      <FormField label={long}>
        <TextArea placeholder={long} />
      </FormField>
      <TextInput aria-label={name} disabled defaultValue={name} />
      <FormField label={name}>
        <select className="field">
          <option>{hint}</option>
        </select>
      </FormField>
    </Group>
  );
}

/**
 * Besides ordinary values, the samples include the edges: a ring without a value, at 0 and at 1.4,
 * which is beyond 1, a count of 100, and an avatar with neither name nor picture. Keep these when
 * samples are changed, since they show how the controls deal with unusual input.
 */
function States() {
  // Shared by two switches and the checkbox. The second switch shows the opposite, so it has to
  // turn the answer round: while `isOn` is true it stands off, a press reports `next` as true, and
  // `setOn(false)` moves all three. The third is disabled and stays on.
  const [isOn, setOn] = useState(true);
  const { name, hint } = words[useLanguage()];
  return (
    <Group title="Switch, Checkbox, Spinner, ProgressRing, ProgressBar, Skeleton, badges">
      <div>
        <Switch label={name} description={hint} checked={isOn} onChange={setOn} />
        <Switch label={name} checked={!isOn} onChange={(next) => setOn(!next)} />
        <Switch label={name} checked disabled onChange={setOn} />
        <Checkbox checked={isOn} onChange={setOn}>
          <span>
            <b>{name}</b>
            <small>{hint}</small>
          </span>
        </Checkbox>
      </div>
      <Line>
        <Spinner />
        <Spinner size={28} className="text-accent" />
        <ProgressRing />
        <div className="w-32">
          <ProgressBar max={3} value={2} aria-label="Two of three" />
        </div>
        <ProgressRing value={0} />
        <ProgressRing value={0.35} />
        <ProgressRing value={1.4} />
      </Line>
      <div className="flex items-center gap-3">
        <Skeleton rounded="full" className="size-12" />
        <div className="grid flex-1 gap-2">
          <Skeleton className="h-4 w-1/2" />
          <Skeleton className="h-4" />
        </div>
      </div>
      <Line>
        {badgeTones.map((tone: BadgeProps['tone']) => (
          <Badge key={tone} tone={tone}>
            {tone}
          </Badge>
        ))}
        <CountBadge count={3} />
        <CountBadge count={100} />
        {roles.map((role) => (
          <PlatformRoleBadge key={role} role={role} size={role === 'admin' ? 'sm' : 'md'} />
        ))}
        {roles.map((role) => (
          <PersonName key={role} name="Osmire 🌸" role={role} className="font-semibold" />
        ))}
      </Line>
      <Line>
        <Avatar name="Sara Karimi" size={64} showPresence online />
        <Avatar name="رضا" size={48} ring />
        <Avatar name="Ada" showPresence />
        <Avatar src="/icon-192.png" name="Osmire" />
        <Avatar size={24} />
      </Line>
    </Group>
  );
}

/**
 * The return type is written out because a function that only throws would be inferred as `void`,
 * which JSX does not accept as a component.
 */
function Broken(): ReactNode {
  throw new Error('Cannot read the list of members');
}

/**
 * `Broken` needs a boundary right around it: React unmounts everything up to the nearest one when
 * rendering throws, which would otherwise take the whole gallery along.
 */
function Notices() {
  return (
    <Group title="EmptyState, ErrorBoundary, toast">
      <EmptyState
        icon={<BellIcon />}
        title="Nothing new"
        description="When someone mentions you, it stands here."
        action={<Button variant="subtle">Invite a friend</Button>}
      />
      <ErrorBoundary>
        <Broken />
      </ErrorBoundary>
      <Line>
        <Button variant="secondary" onClick={() => toast.success('Saved')}>
          Success
        </Button>
        <Button
          variant="secondary"
          onClick={() => toast.error('Upload failed', 'The file is larger than 2 GB.')}
        >
          Error
        </Button>
        <Button variant="secondary" onClick={() => toast.info('Link copied')}>
          Info
        </Button>
        <Button variant="secondary" onClick={() => toast.warning('You are offline')}>
          Warning
        </Button>
      </Line>
    </Group>
  );
}

/**
 * `DropdownMenu` leaves the drawing of its button to the caller and hands over what the button
 * needs: `ref`, `toggle` and `triggerProps`. The last are spread at the end, so they win over a
 * prop of the same name. The items show an ordinary entry, a disabled one, a dividing line and a
 * dangerous one.
 */
function Menu() {
  return (
    <DropdownMenu
      align="start"
      trigger={({ ref, toggle, triggerProps }) => (
        <Button ref={ref} variant="secondary" onClick={toggle} {...triggerProps}>
          Menu
        </Button>
      )}
      items={[
        { label: 'Notify me', icon: <BellIcon />, onSelect: () => toast.success('Saved') },
        { label: 'More', icon: <MoreIcon />, disabled: true, onSelect: () => undefined },
        'separator',
        { label: 'Delete', icon: <TrashIcon />, danger: true, onSelect: () => undefined },
      ]}
    />
  );
}

/**
 * A button and the dialog that it opens. `props` is spread after the defaults, so a sample can
 * replace its title, footer or size. The dialog holds another `SampleDialog` to show one above the
 * other; the check for `Nested` ends that recursion, without which each dialog would contain one
 * more. Cancel closes through the state directly, so it also works in the sample with
 * `dismissable={false}`.
 */
function SampleDialog({ name, ...props }: Partial<DialogProps> & { name: string }) {
  // The address counts only for the first render, and the name has to match exactly:
  // `?dialog=Large` opens that sample at once, and `?dialog=Must+answer` works because the plus is
  // read as a space.
  const [open, setOpen] = useState(new URLSearchParams(location.search).get('dialog') === name);
  // Renamed to `field`, since `name` is already the sample's own name.
  const { name: field, hint, long, send } = words[useLanguage()];
  return (
    <>
      <Button variant="secondary" onClick={() => setOpen(true)}>
        {name}
      </Button>
      <Modal
        open={open}
        onClose={() => setOpen(false)}
        title={field}
        description={hint}
        footer={
          <>
            <Button variant="ghost" onClick={() => setOpen(false)}>
              Cancel
            </Button>
            <Button onClick={() => toast.success('Saved')}>{send}</Button>
          </>
        }
        {...props}
      >
        <div className="grid gap-4">
          <FormField label={field}>
            <TextInput />
          </FormField>
          <FormField label={long}>
            <TextArea />
          </FormField>
          <Line>
            <Menu />
            {name !== 'Nested' && <SampleDialog name="Nested" size="sm" />}
          </Line>
        </div>
      </Modal>
    </>
  );
}

/**
 * The names given here are also the values that the `dialog` parameter is compared with, so
 * renaming a sample changes the address that opens it. The class around `MainNavDock` sets
 * `display: grid` on the `nav` directly inside it from the `lg` width on.
 */
function Overlays() {
  return (
    <Group title="Modal, DropdownMenu, MainNavDock, QrCode">
      <Line>
        <SampleDialog name="Dialog" />
        <SampleDialog name="Large" size="lg" />
        <SampleDialog name="Top" placement="top" />
        <SampleDialog name="Must answer" dismissable={false} />
        <Menu />
      </Line>
      <div className="lg:[&>nav]:grid">
        <MainNavDock />
      </div>
      <QrCode value="osmire://mina" size={140} className="rounded-md" />
    </Group>
  );
}

/**
 * Goes through every export of the icons module, so a new icon appears without a change here. It
 * also means that whatever the module exports at run time has to be a component that takes `size`.
 * Only the ending is cut from the names: `BellIcon` is shown as `Bell`.
 */
function Icons() {
  return (
    <Group title="icons">
      <div className="grid grid-cols-[repeat(auto-fill,minmax(5.5rem,1fr))] gap-2">
        {Object.entries(icons).map(([name, Icon]) => (
          <span
            key={name}
            className="grid justify-items-center gap-1 text-center text-[10px] text-muted"
          >
            <Icon size={22} />
            {name.replace(/Icon$/, '')}
          </span>
        ))}
      </div>
    </Group>
  );
}

/**
 * The heading is there for screen readers only. The groups stand in one column, and in two from
 * the `lg` width on; `items-start` keeps a short group from being stretched to the height of its
 * neighbour.
 */
export function ControlsView() {
  return (
    <main className="app-viewport overflow-y-auto p-3 pb-20">
      <h1 className="sr-only">Controls</h1>
      <div className="grid items-start gap-3 lg:grid-cols-2">
        <Buttons />
        <Fields />
        <States />
        <Notices />
        <Overlays />
        <Icons />
      </div>
    </main>
  );
}
