/*
 * Shows a page of sample messages with files, in English or Persian, each drawn by the real
 * MessageRow. The pictures are painted on a canvas and the film is recorded from one, so the
 * samples bring their own media. Recording takes about a second: the page first appears without
 * the rows that need the film, and state brings them in when it is ready. Sender, ids and date are
 * fixed, while caption and file names follow the language.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { queryClient } from '@/api/queryClient';
import type { ChatMessage } from '@/contract/messages';
import { emptyMessage } from '@/conversation/row/emptyMessage';
import { MessageRow } from '@/conversation/row/MessageRow';
import { useLanguage } from '@/i18n/translate';
import '@/conversation/list/messageList.css';

const ME = 1;

/**
 * Paints a sky, a sun and a ridge in proportion to the canvas, so one function serves wide and
 * tall pictures. As time goes from 0 to 1, the sun moves from 30% to 60% of the width.
 */
function drawScene(context: CanvasRenderingContext2D, time = 0): void {
  const { width, height } = context.canvas;
  const sky = context.createLinearGradient(0, 0, 0, height);
  sky.addColorStop(0, '#46578f');
  sky.addColorStop(1, '#f3a67c');
  context.fillStyle = sky;
  context.fillRect(0, 0, width, height);
  context.fillStyle = '#fff3df';
  context.beginPath();
  // Seven radians are more than a full turn of about 6.28, so the circle is closed.
  context.arc(width * (0.3 + time * 0.3), height * 0.45, height / 12, 0, 7);
  context.fill();
  context.fillStyle = '#1b2140';
  context.beginPath();
  context.moveTo(0, height);
  // The two waves move the ridge by at most 0.12 around 0.72, so it stays between 60% and 84% of
  // the height from the top.
  for (let x = 0; x <= width; x += 8) {
    context.lineTo(x, height * (0.72 - 0.08 * Math.sin(x / 60) - 0.04 * Math.sin(x / 17)));
  }
  // Leads the outline down to the lower right corner; fill() then closes it along the bottom edge
  // to where it began.
  context.lineTo(width, height);
  context.fill();
}

function createCanvas(width: number, height: number): CanvasRenderingContext2D {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d');
  if (context === null) throw new Error('This browser draws nothing.');
  // Painted once before it is returned, so a still picture needs no further call.
  drawScene(context);
  return context;
}

async function recordScene(): Promise<string> {
  const context = createCanvas(640, 360);
  const recorder = new MediaRecorder(context.canvas.captureStream(15));
  // The handler has to be in place before the recorder stops. Since start() gets no time slice,
  // the data comes in one piece after stop(), and the first event holds the whole film.
  const recording = new Promise<Blob>((resolve) => {
    recorder.ondataavailable = ({ data }) => resolve(data);
  });
  recorder.start();
  for (let frame = 0; frame < 15; frame += 1) {
    drawScene(context, frame / 15);
    // The recorder works in real time, so the frames must be spread out: 15 waits of 66 ms make
    // about one second. Without them the film would have next to no length.
    await new Promise((resolve) => setTimeout(resolve, 66));
  }
  recorder.stop();
  return URL.createObjectURL(await recording);
}

/**
 * 44 values between 14 and 94; the third power makes the peaks narrow and leaves long quiet
 * stretches, as in speech.
 */
const loudness = Array.from({ length: 44 }, (_, i) => 14 + 80 * Math.abs(Math.sin(i / 3) ** 3));

const words = {
  en: ['The ridge last autumn, at six', 'Route and packing list.pdf', 'Evening song.mp3'],
  fa: ['یال کوه، پاییز گذشته، ساعت شش', 'مسیر و فهرست وسایل.pdf', 'آواز عصر.mp3'],
};

function samples(language: 'en' | 'fa', film: string): ChatMessage[] {
  // The defaults are there for the type checker, which may see an array element as possibly
  // undefined; both languages have all three texts.
  const [caption = '', document = '', song = ''] = words[language];
  const photo = createCanvas(640, 480).canvas.toDataURL('image/jpeg');
  const tall = createCanvas(360, 640).canvas.toDataURL('image/jpeg');
  // Builds the payload as the JSON text that a message carries. What is in more comes last and can
  // replace the duration of 42.
  const size = (w: number, h: number, more = {}) => JSON.stringify({ w, h, dur: 42, ...more });
  const say = (
    type: ChatMessage['type'],
    isOwn: boolean,
    fields: Partial<ChatMessage>,
    id: number,
  ): ChatMessage => ({
    ...emptyMessage,
    id: id + 1,
    dialogId: 9,
    type,
    senderId: isOwn ? ME : 2,
    sender: {
      username: 'leila',
      displayName: 'Leila',
      avatarUrl: null,
      publicKey: null,
      platformRole: 'user',
    },
    createdAt: '2027-01-01T12:26:00Z',
    fileUrl: '/none',
    ...fields,
  });
  // Spread into several rows, which then differ in type and file but share the state of being
  // sent.
  const sending = { _status: 'sending', _tempId: 'x' } as const;
  const rows: [ChatMessage['type'], boolean, Partial<ChatMessage>][] = [
    ['image', false, { _localPreviewUrl: photo, payload: size(4, 3), fileName: 'lake.jpg' }],
    ['image', false, { _localPreviewUrl: photo, payload: size(16, 10), content: caption }],
    ['video', true, { _localPreviewUrl: film, payload: size(16, 9), fileSize: 8_800_000 }],
    ['image', true, { _localPreviewUrl: tall, payload: size(9, 16), content: caption }],
    ['image', false, { _localPreviewUrl: photo, payload: size(4, 3, { spoiler: true }) }],
    ['video', false, { _localPreviewUrl: film, payload: size(16, 9, { spoiler: true }) }],
    ['image', true, { _localPreviewUrl: photo, ...sending, _uploadProgress: 0.42 }],
    ['file', true, { _localPreviewUrl: photo, fileName: document, fileSize: 2_500_000 }],
    ['file', true, { fileName: document, ...sending, _uploadProgress: 0.42 }],
    ['audio', false, { _localPreviewUrl: film, fileName: song, fileSize: 4_100_000 }],
    ['audio', true, { _localPreviewUrl: film, fileName: song, content: caption }],
    [
      'voice',
      false,
      { _localPreviewUrl: film, payload: JSON.stringify({ dur: 14, wf: loudness }) },
    ],
    ['voice', true, { _localPreviewUrl: film, payload: JSON.stringify({ dur: 14, wf: loudness }) }],
    ['voice', false, { e2eeEncrypted: true, e2eeProtocol: 'OMR1' }],
    ['video_message', false, { _localPreviewUrl: film, payload: size(1, 1) }],
    ['image', false, { e2eeEncrypted: true, e2eeProtocol: 'OMR1' }],
    ['image', false, { fileUrl: 'https://example.com/a.jpg', fileName: 'gone.jpg' }],
    ['file', true, { _status: 'failed', _tempId: 'x', fileName: document }],
    [
      'image',
      false,
      {
        _localPreviewUrl: '/expressions/noto/1f600.webp',
        payload: JSON.stringify({ exp: { k: 'sticker', n: '😀', a: true } }),
      },
    ],
  ];
  // Ids are given before the filter, from the place in the list. When the film arrives and its
  // rows join in, the others keep their ids and so their React keys. Rows without a local preview
  // pass the filter, which drops only those whose film is still an empty string.
  return rows
    .map(([type, isOwn, fields], id) => say(type, isOwn, fields, id))
    .filter(({ _localPreviewUrl }) => _localPreviewUrl !== '');
}

/** Everything with a file, in each of its states. */
export default function MediaSamples() {
  const language = useLanguage();
  const [film, setFilm] = useState('');
  // The empty list of dependencies keeps a change of language from recording the film again.
  useEffect(() => {
    recordScene().then(setFilm);
  }, []);
  return (
    <QueryClientProvider client={queryClient}>
      <main className="mx-auto max-w-3xl p-4">
        <h1 className="sr-only">Files in messages</h1>
        {samples(language, film).map((message) => (
          <MessageRow
            key={message.id}
            message={message}
            isOwn={message.senderId === ME}
            myId={ME}
            isGroup
            showAvatar
            showName={message.id % 2 === 1}
            canModerate={false}
          />
        ))}
      </main>
    </QueryClientProvider>
  );
}
