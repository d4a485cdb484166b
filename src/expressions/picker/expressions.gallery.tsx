/*
 * A gallery page that puts the expression picker to work without a real conversation. Emoji picked
 * are added to a draft, which is shown as a large animated message while it counts as one. Art
 * that is sent becomes a message in a list held in memory, drawn with the same components a
 * conversation uses.
 */
import { useState } from 'react';
import { confettiBurst } from '@/appearance/celebrate';
import type { ExpressionTag } from '@/contract/expressions';
import { AnimatedEmojiMessage } from '@/expressions/bubbles/AnimatedEmojiMessage';
import { ExpressionMessage } from '@/expressions/bubbles/ExpressionMessage';
import { countJumboEmoji } from '@/expressions/bubbles/jumboEmoji';
import { Button } from '@/ui/controls/Button';
import { ExpressionPicker } from './ExpressionPicker';

interface Sent {
  url: string;
  fileName: string;
  mimeType: string;
  tag: ExpressionTag;
}

/** The picker over a line of text, and what it sends as it stands in a conversation. */
export default function ExpressionsView() {
  // Starts with 🎉, the emoji for which the message also gets a confetti handler.
  const [draft, setDraft] = useState('🎉');
  const [sent, setSent] = useState<Sent[]>([]);
  const [isOpen, setOpen] = useState(true);
  // Adding `?editing` to the address shows the picker as it is while a message is edited, with
  // media turned off.
  const isEditing = new URLSearchParams(location.search).has('editing');
  // At 0 the draft is not drawn as a message at all, such as when the field is empty.
  const count = countJumboEmoji(draft);
  return (
    <main className="flex h-dvh flex-col justify-end gap-3 p-3">
      <h1 className="sr-only">Expressions</h1>
      <div
        className="flex min-h-0 flex-1 flex-col items-start gap-3 overflow-y-auto *:shrink-0"
        data-testid="talk"
      >
        {sent.map(({ url, fileName, mimeType, tag }) => (
          <ExpressionMessage
            key={url}
            url={url}
            kind={tag.k}
            name={tag.n}
            animated={tag.a}
            mimeType={mimeType}
            fileName={fileName}
          />
        ))}
        {count > 0 && (
          <AnimatedEmojiMessage
            text={draft}
            count={count}
            onCelebrate={draft.includes('🎉') ? () => confettiBurst() : undefined}
          />
        )}
      </div>
      {isOpen && (
        <ExpressionPicker
          allowMedia={!isEditing}
          onEmoji={(emoji) => setDraft((text) => text + emoji)}
          onSend={async (file, fileName, tag) => {
            // Every call makes a new address, even for the same sticker, so it can also be the
            // React key of the message.
            const url = URL.createObjectURL(file);
            setSent((before) => [...before, { url, fileName, mimeType: file.type, tag }]);
            // Tells the picker that the send succeeded, so it records the expression as recent and
            // says "Sent".
            return true;
          }}
          onClose={() => setOpen(false)}
        />
      )}
      <div className="flex items-center gap-2">
        <Button onClick={() => setOpen(!isOpen)}>Picker</Button>
        <input
          aria-label="Draft"
          className="field flex-1"
          value={draft}
          onChange={({ target }) => setDraft(target.value)}
        />
      </div>
    </main>
  );
}
