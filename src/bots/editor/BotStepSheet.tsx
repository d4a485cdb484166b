import { type ReactNode, useRef } from 'react';
import '@/bots/editor/inspector/inspector.css';
import { Modal } from '@/ui/overlays/Modal';
import { usePanelFocus } from '@/ui/overlays/usePanelFocus';
import { useNarrowScreen } from './canvas/useNarrowScreen';

interface BotStepSheetProps {
  open: boolean;
  label: string;
  onClose: () => void;
  /** Whether the canvas behind it waits until it is closed. */
  hasScrim?: boolean;
  /** What a refusal says: on a phone the rest of the screen is covered. */
  error: string;
  children: ReactNode;
}

function SidePanel({ label, children }: { label: string; children: ReactNode }) {
  const panel = useRef<HTMLElement>(null);
  usePanelFocus(panel, label);
  return (
    <aside ref={panel} className="step-panel" aria-label={label} tabIndex={-1}>
      {children}
    </aside>
  );
}

/** Beside the canvas, or over it on a phone. */
export function BotStepSheet(props: BotStepSheetProps) {
  const { open, label, onClose, hasScrim = false, error, children } = props;
  const isNarrow = useNarrowScreen();
  if (isNarrow) {
    return (
      <Modal
        keepsWords
        open={open}
        onClose={onClose}
        ariaLabel={label}
        size="lg"
        bare
        initialFocus="panel"
      >
        {error && (
          <p role="alert" className="sheet-error">
            {error}
          </p>
        )}
        {children}
      </Modal>
    );
  }
  if (!open) return null;
  return (
    <>
      {hasScrim && (
        <button
          type="button"
          className="step-scrim"
          aria-hidden="true"
          tabIndex={-1}
          onClick={onClose}
        />
      )}
      <SidePanel label={label}>{children}</SidePanel>
    </>
  );
}
