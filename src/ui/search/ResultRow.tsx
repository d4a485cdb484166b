/*
 * Draws what a search found as rows to press. `PersonRow` turns a user hit into a picture, a name
 * and a handle and passes them to `ResultRow`, which makes the button and leaves the texts to
 * `ResultText`. No state is kept here: a press goes straight to the caller's `onPress`.
 */
import type { ReactNode } from 'react';
import type { PlatformRole, UserSearchHit } from '@/contract/users';
import { Avatar } from '@/ui/controls/Avatar';
import { PersonName } from '@/ui/controls/PersonName';
import { PlatformRoleBadge } from '@/ui/controls/PlatformRoleBadge';
import { displayNameOf } from '@/ui/format';
import './resultRow.css';

interface ResultTextProps {
  name: string;
  role?: PlatformRole | null;
  /** Behind the name. */
  mark?: ReactNode;
  /** A line each. */
  children?: ReactNode;
}

export function ResultText({ name, role, mark, children }: ResultTextProps) {
  return (
    <span className="result-text">
      <span className="result-line">
        <PersonName name={name} role={role} className="result-name" />
        <PlatformRoleBadge role={role} size="sm" />
        {mark}
      </span>
      {children}
    </span>
  );
}

interface ResultRowProps extends ResultTextProps {
  picture: ReactNode;
  /** What a press does, or that it is being done. */
  end?: ReactNode;
  disabled?: boolean;
  onPress: () => void;
}

/** Something that was found, and is opened by a press. */
export function ResultRow({ picture, end, disabled, onPress, ...text }: ResultRowProps) {
  // `text` holds what is left for `ResultText`: name, role, mark and children. The explicit button
  // type keeps a press from sending a form around the row.
  return (
    <button type="button" className="list-row" disabled={disabled} onClick={onPress}>
      {picture}
      <ResultText {...text} />
      {end && <span className="result-end">{end}</span>}
    </button>
  );
}

/** User names run from left to right in every language. */
export function Handle({ name }: { name: string }) {
  // The isolation keeps the @ in front of the name inside right-to-left text, and the name from
  // reordering what stands around it.
  return <bdi dir="ltr">@{name}</bdi>;
}

export function nameOfHit(person: UserSearchHit): string {
  // The hit's snake_case fields get the names `displayNameOf` takes; which of the three names is
  // shown is decided there.
  const { username, display_name: displayName, contact_alias: contactName } = person;
  return displayNameOf({ contactName, displayName, username });
}

interface PersonRowProps extends Pick<ResultRowProps, 'end' | 'disabled' | 'onPress'> {
  person: UserSearchHit;
  /** Of the picture, in pixels. */
  size?: number;
}

/**
 * `row` is spread first, so the picture, name and role taken from the person win over anything of
 * the same name in it.
 */
export function PersonRow({ person, size = 36, ...row }: PersonRowProps) {
  const { username, avatar_url, platform_role } = person;
  const name = nameOfHit(person);
  return (
    <ResultRow
      {...row}
      picture={<Avatar src={avatar_url} name={name} size={size} isNamedBeside />}
      name={name}
      role={platform_role}
    >
      <span className="result-detail">
        <Handle name={username} />
      </span>
    </ResultRow>
  );
}
