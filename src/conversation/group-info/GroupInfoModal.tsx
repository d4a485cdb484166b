/*
 * Reads one group or channel and switches between showing it and editing it inside a modal. The
 * state `edited` drives this: null means viewing, an object means editing, even when it is still
 * empty. What the form displays is the latest server data with the edited fields laid over it, so
 * a change by someone else shows through wherever nothing was typed. Saving sends only the edited
 * fields, announces the change and returns to the view, while photo changes go their own way and
 * block saving as they run.
 */
import './groupInfo.css';
import { useQuery } from '@tanstack/react-query';
import { useId, useState } from 'react';
import { readFailure } from '@/api/readFailure';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { dialogChanged } from '@/messaging/api/dialogChanged';
import { dialogQuery } from '@/messaging/api/queries';
import { changeGroupInfo } from '@/messaging/dialogs/groupMembership';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { Spinner } from '@/ui/controls/Spinner';
import { attempt } from '@/ui/overlays/attempt';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';
import { GroupInfoForm } from './GroupInfoForm';
import { type GroupInfoActions, GroupInfoView } from './GroupInfoView';
import { GroupPhotoField } from './GroupPhotoField';
import { changesOf, fieldsOf, type GroupInfoFields } from './groupInfoFields';
import { wordingOf } from './groupWording';
import { useStaffPart } from './staffPart';

interface GroupInfoModalProps extends GroupInfoActions {
  open: boolean;
  onClose: () => void;
  dialogId: number;
}

/** Shows a group or channel, and lets those who may change how it presents itself. */
export function GroupInfoModal({ open, onClose, dialogId, ...actions }: GroupInfoModalProps) {
  useLanguage();
  const formId = useId();
  const StaffPart = useStaffPart(open);
  // Nothing is fetched while the modal is closed.
  const reading = useQuery({ ...dialogQuery(dialogId), enabled: open });
  const { data: detail, isFetching, refetch } = reading;
  const error = readFailure(reading);
  /** Only what was changed here: every other field shows the group as it is by now. */
  const [edited, setEdited] = useState<Partial<GroupInfoFields> | null>(null);
  const [isSaving, setSaving] = useState(false);
  const [isUploading, setUploading] = useState(false);

  // Names one opening of one group, with 0 for closed. Closing and reopening the same group goes
  // 7, 0, 7 and so counts as a new visit.
  const visit = open ? dialogId : 0;
  const [lastVisit, setLastVisit] = useState(visit);
  // Compared during render rather than in an effect, so React renders again before anything of the
  // previous visit's edit mode is displayed.
  if (lastVisit !== visit) {
    setLastVisit(visit);
    if (open) setEdited(null);
  }

  const wording = wordingOf(detail?.type);
  const isManager = detail?.userRole === 'owner' || detail?.userRole === 'admin';
  // The order of the spreads matters: edited values must come last to win. With a title of "Hut"
  // and `edited` of `{ handle: 'hut2' }`, the form shows "Hut" and "hut2".
  const fields = detail && { ...fieldsOf(detail), ...edited };
  // False while the details are still loading, because the optional chain then gives undefined.
  const isNameless = fields?.name.trim() === '';

  async function save() {
    // The form can call this on its own submit event, so the conditions are tested here as well as
    // on the button.
    if (edited === null || isSaving || isUploading) return;
    if (isNameless) {
      toast.error('A name is required');
      return;
    }
    setSaving(true);
    const isDone = await attempt(text('Could not save'), async (userId) => {
      // Untouched fields are left out entirely: switching only the listing off sends `{ isPublic:
      // false }`.
      await changeGroupInfo(userId, dialogId, changesOf(edited));
      await dialogChanged(dialogId);
    });
    if (isDone) {
      // Edit mode ends only on success. After a failure the typed values stay in the form for
      // another try.
      setEdited(null);
      toast.success(wording.updated);
    }
    setSaving(false);
  }

  // An empty object is truthy, so Cancel and Save appear as soon as editing starts, before
  // anything has been changed.
  const footer = edited && (
    <>
      <Button variant="ghost" disabled={isSaving || isUploading} onClick={() => setEdited(null)}>
        {translate('Cancel')}
      </Button>
      <Button type="submit" form={formId} loading={isSaving} disabled={isUploading || isNameless}>
        {translate('Save')}
      </Button>
    </>
  );
  return (
    <Modal
      open={open}
      onClose={onClose}
      title={translate(wording.info)}
      initialFocus="panel"
      footer={footer}
    >
      {detail && fields && edited && (
        <div className="group-info">
          <LeaveQuestion hasUnsaved={JSON.stringify(fields) !== JSON.stringify(fieldsOf(detail))} />
          <GroupPhotoField
            detail={detail}
            updated={wording.photoUpdated}
            isSaving={isSaving}
            isUploading={isUploading}
            setUploading={setUploading}
          />
          <GroupInfoForm
            id={formId}
            nameLabel={translate(wording.name)}
            fields={fields}
            isManager={isManager}
            disabled={isSaving}
            onEdit={(change) => setEdited((before) => ({ ...before, ...change }))}
            onSave={save}
          />
        </div>
      )}
      {detail && !edited && (
        <GroupInfoView
          {...actions}
          detail={detail}
          wording={wording}
          onEdit={() => setEdited({})}
        />
      )}
      {detail && StaffPart && <StaffPart key={dialogId} dialogId={dialogId} />}
      {!detail && (error === null || isFetching) && <Spinner className="mx-auto my-16" size={28} />}
      {!detail && error !== null && !isFetching && (
        <EmptyState
          title={translate('Could not load room info')}
          action={<Button onClick={() => refetch()}>{translate('Try again')}</Button>}
        />
      )}
    </Modal>
  );
}
