/*
 * Makes attachment messages for a dialog without uploading a file for each one. A drawn photo and
 * a generated video serve as data for five kinds of attachment, which are encrypted and uploaded
 * once per call. The requested number of messages is then made by repeating those five.
 */
import type { MessageType } from '../src/contract/messages';
import { encryptAttachment } from '../src/crypto/protocol/envelopes/attachment';
import { uploadDialogFile } from '../src/messaging/api/messages';
import { makeLongVideo } from '../src/testing/longVideo';

/** A message as the server stores it, and its text as this device has read it. */
export interface FileMessage {
  type: MessageType;
  /**
   * Empty until fillFiles gives the message its numbered content at the end.
   */
  content: string;
  fileUrl: string;
  text: string;
}

/** A photo that fills as much as one from a phone. */
async function drawPhoto(): Promise<Blob> {
  const canvas = new OffscreenCanvas(1200, 900);
  const context = canvas.getContext('2d');
  if (context === null) throw new Error('This browser draws nothing.');
  for (let spot = 0; spot < 9000; spot += 1) {
    context.fillStyle = `hsl(${spot % 360} 70% ${30 + (spot % 40)}%)`;
    // The steps wrap around the canvas edges: spot 1 is drawn at x 719, y 329.
    context.fillRect((spot * 7919) % 1200, (spot * 104_729) % 900, 60, 9);
  }
  return canvas.convertToBlob({ type: 'image/jpeg', quality: 0.9 });
}

/** So many photos, videos, sounds and files by turns. */
export async function fillFiles(dialogId: number, count: number): Promise<FileMessage[]> {
  const photo = await drawPhoto();
  const film = await makeLongVideo(60);
  const kinds: [MessageType, string, Blob, Record<string, unknown>][] = [
    ['image', 'photo.jpg', photo, { w: 1200, h: 900 }],
    ['image', 'tower.jpg', photo, { w: 900, h: 1200 }],
    ['video', 'film.webm', film, { w: 160, h: 90, dur: 60 }],
    ['voice', 'voice.webm', film, { dur: 60, wf: [] }],
    ['file', 'report.pdf', new Blob(['%PDF-', photo]), {}],
  ];
  // Uploads run side by side, but Promise.all keeps the order of `kinds`, so the turns below do
  // not depend on which finishes first.
  const messages = await Promise.all(
    kinds.map(async ([type, name, data, media]): Promise<FileMessage> => {
      const bytes = new Uint8Array(await data.arrayBuffer());
      // A Blob made without a type has an empty one, which is how the report gets its PDF type
      // here.
      const meta = { mime: data.type || 'application/pdf', name, size: data.size, media };
      const { ciphertext, payload: text } = await encryptAttachment(bytes, null, meta);
      const form = new FormData();
      form.append('file', new Blob([ciphertext]), 'sealed.bin');
      const answer = await uploadDialogFile(dialogId, form);
      return { type, content: '', fileUrl: answer?.fileUrl ?? '', text };
    }),
  );
  // Message 7 takes entry 7 % 5 = 2, the video, and shares its address and text with message 2.
  // Its content, `sealed file 7`, is its own.
  return Array.from({ length: count }, (_, n) => {
    const message = messages[n % messages.length] as FileMessage;
    return { ...message, content: `sealed file ${n}` };
  });
}
