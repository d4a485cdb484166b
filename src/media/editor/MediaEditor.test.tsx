/*
 * Runs the editor in a real browser and checks what a user gets from it: the steps of undo, typed
 * words, the question before leaving and the message for unreadable photos. State is read from
 * outside, by pressing Apply and looking at the edits passed to the `onApply` mock. The editor
 * stays open after that, so a test can apply as often as it likes.
 */
import '@/appearance/styles.css';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Modal } from '@/ui/overlays/Modal';
import { MediaEditor } from './MediaEditor';
import { defaultMediaEdits, type MediaEdits } from './mediaEdits';

const button = (name: string) => page.getByRole('button', { name, exact: true });

async function open(file: File, onClose = vi.fn()) {
  // Returned to the test, whose `lastCall` then holds the edits applied last.
  const onApply = vi.fn<(edits: MediaEdits) => void>();
  await render(
    <Modal open onClose={onClose} bare size="lg" ariaLabel="Edit image" className="editor-dialog">
      <MediaEditor
        file={file}
        url={URL.createObjectURL(file)}
        info={{ width: 400, height: 300, duration: 0 }}
        edits={defaultMediaEdits()}
        onApply={onApply}
      />
    </Modal>,
  );
  return onApply;
}

async function blankPhoto(): Promise<File> {
  const canvas = new OffscreenCanvas(400, 300);
  // Nothing is drawn on the context, so the picture stays blank; its size matches the `info` given
  // in `open`.
  canvas.getContext('2d');
  return new File([await canvas.convertToBlob()], 'a.png', { type: 'image/png' });
}

test('each press is one step back, however much it has changed', async () => {
  const onApply = await open(await blankPhoto());
  // A square in 400 × 300 takes 0.75 of the width and the full height. The arrow key then moves
  // the right side by 0.01, which leaves 0.74.
  await button('1:1').click();
  button('Crop handle right').element().focus();
  await userEvent.keyboard('{ArrowLeft}');
  await page.getByRole('tab', { name: 'Draw' }).click();
  const frame = document.querySelector('.editor-frame') as HTMLElement;
  await userEvent.dragAndDrop(frame, frame, {
    sourcePosition: { x: 20, y: 20 },
    targetPosition: { x: 90, y: 60 },
    steps: 5,
  });
  await button('Apply edits').click();
  const [drawn] = onApply.mock.lastCall ?? [];
  expect(drawn?.strokes).toHaveLength(1);
  // More than two points show that the moves made the one stroke longer.
  expect(drawn?.strokes[0]?.points.length).toBeGreaterThan(2);
  expect(drawn?.crop.w).toBeCloseTo(0.74);

  const steps: number[] = [];
  // Undo is disabled once nothing is left to take back, which ends the loop. Apply after each undo
  // makes the width visible to the test.
  while (!(button('Undo').element() as HTMLButtonElement).disabled) {
    await button('Undo').click();
    await button('Apply edits').click();
    steps.push(onApply.mock.lastCall?.[0].crop.w ?? 0);
  }
  // The first undo removes the stroke and leaves the crop at 0.74, the second takes back the arrow
  // key, and the third the square. The drag counts once although it moved in five steps.
  expect(steps.map((width) => width.toFixed(2))).toEqual(['0.74', '0.75', '1.00']);
});

test('words that were typed are on the picture, whether they were added or not', async () => {
  const onApply = await open(await blankPhoto());
  await page.getByRole('tab', { name: 'Text' }).click();
  const field = page.getByRole('textbox', { name: 'Text overlay' });
  await field.fill('First');
  await button('Add text').click();
  // These words are never added with the button; leaving the tab must not lose them.
  await field.fill('Second');
  await page.getByRole('tab', { name: 'Draw' }).click();
  await button('Apply edits').click();
  const texts = () => onApply.mock.lastCall?.[0].texts.map(({ value }) => value);
  expect(texts()).toEqual(['First', 'Second']);

  await button('Reset').click();
  await button('Apply edits').click();
  expect(texts()).toEqual([]);
});

test('the cross asks before it throws away what was done', async () => {
  const onClose = vi.fn();
  await open(await blankPhoto(), onClose);
  await button('Rotate').click();
  await button('Cancel').click();
  await button('Keep editing').click();
  // The rotation is unsaved work, so Cancel must first ask. Once it is undone, Cancel closes at
  // once.
  expect(onClose).not.toHaveBeenCalled();
  await button('Undo').click();
  await button('Cancel').click();
  expect(onClose).toHaveBeenCalledOnce();
});

test('what the browser cannot show cannot be edited', async () => {
  // The bytes are no picture at all, so decoding fails whatever formats the browser knows.
  await open(new File(['no photo'], 'a.heic', { type: 'image/heic' }));
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('This image format cannot be edited. Send the original instead.');
  await expect.element(button('Apply edits')).toBeDisabled();
});
