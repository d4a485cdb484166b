/*
 * Collects name, description, visibility and username for a new group or channel, creates it and
 * moves on to its chat. One form serves both kinds: the texts and the icon come from a table by
 * kind, and the creating call is chosen when the form is sent. Sending goes from submit through
 * create, whose id makes the path for leaveFor. All typed values live in the inner form component,
 * which the exported wrapper mounts anew for each opening.
 */
import { type FormEvent, useId, useState } from 'react';
import type { UserSearchHit } from '@/contract/users';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { dialogListChanged } from '@/messaging/api/dialogChanged';
import { createChannelOnce } from '@/messaging/dialogs/createRoom';
import { startGroup } from '@/messaging/dialogs/groupMembership';
import { Button } from '@/ui/controls/Button';
import { FormField } from '@/ui/forms/FormField';
import { Switch } from '@/ui/forms/Switch';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { HashIcon, PeopleIcon } from '@/ui/icons';
import { attempt } from '@/ui/overlays/attempt';
import { Modal } from '@/ui/overlays/Modal';
import { notThePlainScreens } from '@/ui/simpleMode';
import { MemberPicker } from './MemberPicker';
import { isPublicUsername, LONGEST_PUBLIC_USERNAME, typedPublicUsername } from './publicUsername';
import { useOpenFromDialog } from './useOpenFromDialog';
import { useOpening } from './useOpening';
import './newConversation.css';

/**
 * The dialog stays mounted while it is closed, so open has to change for a new form to begin.
 */
interface CreateGroupChannelDialogProps {
  open: boolean;
  /**
   * Called by Cancel, by the modal itself and by leaveFor after a successful creation.
   */
  onClose: () => void;
  /**
   * Part of the form's key as well, so a change of kind starts with empty fields.
   */
  kind: 'group' | 'channel';
}

/** Whole sentences: the word for the kind changes its form in other languages. */
const wordings = {
  group: {
    Icon: PeopleIcon,
    title: text('New group'),
    description: text(
      'Groups use end-to-end encryption when every member is ready. If anyone uses Simple mode, new group content uses server-readable storage protection instead.',
    ),
    name: text('Group name'),
    nameExample: text('Weekend plans'),
    directory: text('Let people discover this group and request or join access.'),
    username: text('Public group username'),
    create: text('Create group'),
    failed: text('Could not create group'),
  },
  channel: {
    Icon: HashIcon,
    title: text('New channel'),
    description: text(
      'Broadcast to subscribers. Only admins can post. Channel content is server-readable.',
    ),
    name: text('Channel name'),
    nameExample: text('Announcements'),
    directory: text('Let people discover this channel and request or join access.'),
    username: text('Public channel username'),
    create: text('Create channel'),
    failed: text('Could not create channel'),
  },
};

function CreationForm({ open, onClose, kind }: CreateGroupChannelDialogProps) {
  useLanguage();
  // The submit button sits in the footer, outside the form element. This id ties the two together
  // through the button's form attribute.
  const formId = useId();
  const [name, setName] = useState('');
  const [description, setDescription] = useState('');
  const [username, setUsername] = useState('');
  // Just the starting value: a channel begins as listed in the directory and a group as unlisted,
  // until the switch is used. It fits the kind because a change of kind remounts the form.
  const [isPublic, setPublic] = useState(kind === 'channel');
  // Kept here and not in the picker, because create needs the list. For a channel it stays empty,
  // as no picker is shown.
  const [members, setMembers] = useState<UserSearchHit[]>([]);
  const [isCreating, setCreating] = useState(false);
  // A creation can finish after the user has closed the dialog. leaveFor does nothing then, so the
  // user is not pulled into the new chat.
  const { leaveFor } = useOpenFromDialog(open, onClose);
  const { Icon, ...wording } = wordings[kind];
  const title = name.trim();
  const canCreate = title !== '' && (username === '' || isPublicUsername(username));

  // Resolves to the id of the new conversation. Failures are not caught here, so that they reach
  // the attempt in submit.
  async function create(userId: number): Promise<number> {
    // A blank description is left out altogether: spreading an empty string into an object adds no
    // property.
    const room = {
      title,
      ...(description.trim() && { description: description.trim() }),
      isPublic,
    };
    // The two calls name the username differently, publicUsername for a group and username for a
    // channel, so it cannot move into the shared room object. It goes out as typed, with the @ if
    // there is one.
    if (kind === 'group') {
      return startGroup(
        userId,
        { ...room, ...(username && { publicUsername: username }) },
        members,
      );
    }
    // The list is told about the channel before the id is returned, so the chat is not opened
    // until that has finished.
    const id = await createChannelOnce(userId, { ...room, ...(username && { username }) });
    await dialogListChanged();
    return id;
  }

  // Runs for the footer button and also for Enter in one of the form's fields.
  async function submit(event: FormEvent) {
    // Without this the browser would send the form itself and load the page again.
    event.preventDefault();
    // Repeats the button's conditions and also stops a second submit while the first one is still
    // running.
    if (!canCreate || isCreating) return;
    setCreating(true);
    // The path is built from the awaited id, so a failed creation never reaches leaveFor and the
    // dialog stays open with what was typed.
    await attempt(wording.failed, async (userId) => leaveFor(`/chat/${await create(userId)}`));
    // Ends the loading state, so that the form can be sent again after a failure.
    setCreating(false);
  }

  return (
    <Modal
      open={open}
      onClose={onClose}
      size="sm"
      title={translate(wording.title)}
      description={
        kind === 'group'
          ? `${translate(wording.description)} ${translate(notThePlainScreens)}`
          : translate(wording.description)
      }
      footer={
        <>
          <Button variant="ghost" onClick={onClose}>
            {translate('Cancel')}
          </Button>
          <Button
            type="submit"
            form={formId}
            disabled={!canCreate}
            loading={isCreating}
            leftIcon={<Icon />}
          >
            {translate(wording.create)}
          </Button>
        </>
      }
    >
      <form id={formId} className="grid grid-cols-1 gap-4" onSubmit={submit}>
        <FormField label={translate(wording.name)}>
          <TextInput
            autoFocus
            dir={writingDirection(name)}
            value={name}
            maxLength={80}
            placeholder={translate(wording.nameExample)}
            onChange={(event) => setName(event.target.value)}
          />
        </FormField>
        <FormField label={translate('Description')} hint={translate('Optional')}>
          <TextInput
            dir={writingDirection(description)}
            value={description}
            maxLength={200}
            placeholder={translate("What's this about?")}
            onChange={(event) => setDescription(event.target.value)}
          />
        </FormField>
        <Switch
          className="public-panel"
          label={translate('Public directory')}
          description={translate(wording.directory)}
          ariaLabel={translate('List in the public directory')}
          checked={isPublic}
          onChange={setPublic}
        />
        <FormField
          label={translate(wording.username)}
          hint={translate('Optional · enables @mentions and direct links')}
        >
          <TextInput
            dir="ltr"
            value={username}
            maxLength={LONGEST_PUBLIC_USERNAME}
            autoCapitalize="none"
            autoComplete="off"
            spellCheck={false}
            invalid={username !== '' && !isPublicUsername(username)}
            placeholder="@osmire_news"
            onChange={(event) => setUsername(typedPublicUsername(event.target.value))}
          />
        </FormField>
      </form>
      {/* Outside the form, which Enter in the search would send. */}
      {kind === 'group' && <MemberPicker members={members} onChange={setMembers} />}
    </Modal>
  );
}

/** Makes a group or a channel and opens it. */
export function CreateGroupChannelDialog(props: CreateGroupChannelDialogProps) {
  // The number grows on opening and not on closing. A dialog mounted closed has the key "group:0",
  // then "group:1" when it opens, keeps that while it closes, and gets "group:2" and empty fields
  // the next time.
  const opening = useOpening(props.open);
  return <CreationForm key={`${props.kind}:${opening}`} {...props} />;
}
