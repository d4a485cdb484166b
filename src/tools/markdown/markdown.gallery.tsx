/*
 * Draws a page of markdown samples in the current language: each one in a message bubble, the list
 * once more in a bubble of the other side, and finally all of them joined into one document.
 * Everything shown passes through `MarkdownReader` with remote pictures off, so the picture in the
 * list sample appears as a link.
 */
import { useLanguage } from '@/i18n/translate';
import { MarkdownReader } from './MarkdownReader';

/**
 * Both languages need the same keys in the same order, because the page picks samples by position.
 * The texts within a language must differ from each other, since each one is also its React key.
 */
const words = {
  en: {
    marks:
      'The **north gate** opens at _nine_. ||The ridge is a surprise||, ==bring water==, ~~no tents~~ and `sudo hike`. Ask @mina_1, or see www.trail.example.',
    mixed:
      'سلام مینا، فردا ساعت 9:00 کنار North Gate باش!\nThe train leaves at 7.\nشمارهٔ راهنما +98 912 123 4567 است، سایت www.trail.example.',
    list: '## Packing\n\n- [x] Two thermoses\n- [ ] The map\n- [ ] Good shoes, which were mended last week and are at the shop\n\n3. Bread\n4. Cheese\n   - the old one\n   - the soft one\n\n---\n\nSee [the notes](https://a.example) ![of the ridge](https://a.example/b.png)',
    table:
      '| Time | Place | Cost |\n|:--|:-:|--:|\n| 9:00 | North gate | 12 |\n| 10:30 | The `upper` trail | 7 |\n| 13:00 | Lake | 0 |',
    code: 'Run this first:\n\n```bash\nnpm install --save-dev a-very-long-package-name another-package-name\nnpm start\n```',
    quote: '> One\n>\n> Two\n>\n> Three\n>\n> Four\n\nI agree with all of it.',
  },
  fa: {
    marks:
      '**دروازهٔ شمالی** ساعت _نه_ باز می‌شود. ||قله غافلگیری است||، ==آب بیاورید==، ~~چادر نه~~ و `sudo hike`. از @mina_1 بپرسید یا www.trail.example را ببینید.',
    mixed:
      'See you at the North Gate, سارا!\nقطار ساعت ۷ می‌رود.\nشمارهٔ راهنما ۰۹۱۲ ۱۲۳ ۴۵۶۷ است، دما -5 درجه، سایت www.trail.example.',
    list: '## وسایل\n\n- [x] دو فلاسک\n- [ ] نقشه\n- [ ] کفش خوب که هفتهٔ پیش تعمیر شد و هنوز در مغازه است\n\n3. نان\n4. پنیر\n   - کهنه\n   - تازه\n\n---\n\n[یادداشت‌ها](https://a.example) را ببینید ![عکس قله](https://a.example/b.png)',
    table:
      '| ساعت | جا | هزینه |\n|:--|:-:|--:|\n| ۹:۰۰ | دروازهٔ شمالی | ۱۲ |\n| ۱۰:۳۰ | مسیر `بالا` | ۷ |\n| ۱۳:۰۰ | دریاچه | ۰ |',
    code: 'اول این را اجرا کنید:\n\n```bash\nnpm install --save-dev a-very-long-package-name another-package-name\nnpm start\n```',
    quote: '> یک\n>\n> دو\n>\n> سه\n>\n> چهار\n\nبا همه‌اش موافقم.',
  },
};

export default function MarkdownSamples() {
  // `Object.values` keeps the order in which the keys are written, so index 0 is `marks` and index
  // 2 is `list`.
  const samples = Object.values(words[useLanguage()]);
  // Even positions are incoming bubbles and odd ones outgoing, which puts `list` on the incoming
  // side; the extra bubble shows it on the other. In the document, "# " makes a heading of the
  // first sample, blank lines keep the blocks apart, and the message link at the end gets a
  // handler that does nothing.
  return (
    <main className="app-viewport overflow-y-auto">
      <div className="mx-auto grid w-full max-w-200 grid-cols-1 gap-2 px-3 pt-4 pb-24">
        {samples.map((content, index) => (
          <div key={content} className={`bubble ${index % 2 ? 'bubble-out' : 'bubble-in'}`}>
            <MarkdownReader content={content} isBubble allowRemoteImages={false} />
          </div>
        ))}
        <div className="bubble bubble-out">
          <MarkdownReader content={samples[2]} isBubble allowRemoteImages={false} />
        </div>
        <MarkdownReader
          document
          className="pane p-5"
          content={`# ${samples[0]}\n\n${samples.slice(1).join('\n\n')} [3](#osmire-message-3)`}
          onSourceClick={() => undefined}
          allowRemoteImages={false}
        />
      </div>
    </main>
  );
}
