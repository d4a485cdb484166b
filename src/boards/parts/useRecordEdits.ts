import { useLayoutEffect, useRef, useState } from 'react';
import {
  afterSaving,
  changeFields,
  type Edits,
  findChanges,
  findConflicts,
  isUnsaved,
  settle,
  takeOver,
} from './recordEdits';

/** A form over a record that others change, too: a field follows the record until somebody changes it here. */
export function useRecordEdits<Fields extends object>(record: Fields) {
  const [stored, setEdits] = useState<Edits<Fields>>({ typed: {}, over: {}, sent: {} });
  const edits = settle(stored, record);
  if (edits !== stored) setEdits(edits);
  const latest = useRef(edits);
  useLayoutEffect(() => {
    latest.current = edits;
  });
  const fields: Fields = { ...record, ...edits.typed };
  const conflicts = findConflicts(edits, record);

  return {
    fields,
    isDirty: findChanges(edits, record).length > 0,
    /** Fields that somebody else has changed as well. */
    conflicts,
    change: (change: Partial<Fields>) => setEdits((now) => changeFields(now, record, change)),
    /** Takes over what others have made of the fields in conflict. */
    takeOver: () => setEdits((now) => takeOver(now, record, conflicts)),
    /** `send` gives the record as it is after the change, or nothing when it failed. */
    async save(send: (fields: Fields) => Promise<Fields | undefined>): Promise<boolean> {
      setEdits((now) => ({ ...now, sent: now.typed }));
      const saved = await send(fields);
      if (saved === undefined) return false;
      latest.current = afterSaving(latest.current, fields, saved);
      setEdits(latest.current);
      return true;
    },
    /** To be asked after a wait: whether more stands here by then than was saved. */
    holdsMore: () => isUnsaved(latest.current),
  };
}
