import './media.css';

/** On one line. A name too long ends in dots where its own language ends. */
export function FileName({ name }: { name: string }) {
  return (
    <b className="file-name">
      <span dir="auto">{name}</span>
    </b>
  );
}
