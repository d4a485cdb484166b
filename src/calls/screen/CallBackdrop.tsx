/** Three soft lights that drift slowly over the dark. */
export function CallBackdrop() {
  return (
    <div className="call-backdrop" aria-hidden="true">
      <i />
      <i />
      <i />
    </div>
  );
}
