/*
 * Lays out sample messages on one scrolling screen so that their forms can be compared by eye. The
 * current language picks a set of words, and each content is drawn twice, first as an incoming
 * bubble and then as an outgoing one. MessageText chooses the form from the content alone. The
 * reader layer stands beside the list and draws nothing until an article is put in the store it
 * reads.
 */
import { CallPill } from '@/conversation/row/CallPill';
import { formatNumber, useLanguage } from '@/i18n/translate';
import { ArticleReaderLayer } from './ArticleReaderLayer';
import { MessageText } from './MessageText';
import { renderInlineMarkdown } from './renderInlineMarkdown';

/**
 * Both languages hold the same blocks, so the two writing directions can be compared mark by mark.
 * The text is repeated four times below, so the code block at its end must stay closed: an open
 * one would take in the copies that follow.
 */
const part = {
  en: '## The first hour\n\nThe path leaves the north gate and climbs through the pines. **Rest at the spring**: it is the last water before the lake.\n\n> Nobody has ever been late for a mountain.\n\n## The second hour\n\nTurn left at the fallen tree. ||The view comes earlier than you think.||\n\n- bread\n- cheese\n\n```bash\nhike --slowly\n```',
  fa: '## ساعت اول\n\nمسیر از دروازهٔ شمالی آغاز می‌شود و از میان کاج‌ها بالا می‌رود. **کنار چشمه بایستید**: آخرین آب پیش از دریاچه است.\n\n> هیچ‌کس هرگز دیر به کوه نرسیده است.\n\n## ساعت دوم\n\nکنار درخت افتاده به چپ بپیچید. ||منظره زودتر از آنچه فکر می‌کنید می‌رسد.||\n\n- نان\n- پنیر\n\n```bash\nhike --slowly\n```',
};

/**
 * The short texts mix both scripts, digits, a mention and a link that ends in a bracket. Within a
 * language they must differ from each other, because the content is part of the React key.
 */
const words = {
  en: {
    name: 'Omid',
    article: `# The upper trail, hour by hour\n\nWhere to rest, where the water is, and the one turn that everybody misses. We start at the north gate, before the sun is on the wall.\n\n${`${part.en}\n\n`.repeat(4)}`,
    texts: [
      'Bring the tickets to the north gate on Thursday at 9:00.',
      'ساعت ۹ کنار North Gate باش، شماره‌ام +98 912 123 4567 است!',
      'Ask @mina_1 or see https://trail.example/map_(upper). ✨',
      'سلام!\nSee you there.',
      '**Two** thermoses and `hike --slowly`',
      'ok',
    ],
    caption: 'A *caption* with ||a secret|| and `code`',
  },
  fa: {
    name: 'امید',
    article: `# مسیر بالایی، ساعت به ساعت\n\nکجا بایستیم، آب کجاست، و پیچی که همه از آن می‌گذرند. پیش از آنکه آفتاب به دیوار برسد از دروازهٔ شمالی راه می‌افتیم.\n\n${`${part.fa}\n\n`.repeat(4)}`,
    texts: [
      'بلیت‌ها را پنجشنبه ساعت ۹:۰۰ کنار دروازهٔ شمالی بیاور.',
      'Meet me at the دروازهٔ شمالی, at 9!',
      'از @mina_1 بپرس یا https://trail.example/map_(upper) را ببین. ✨',
      'Hello!\nآنجا می‌بینمت.',
      '**دو** فلاسک و `hike --slowly`',
      'باشه',
    ],
    caption: '*توضیح* عکس با ||یک راز|| و `code`',
  },
};

/**
 * One article and six texts, each in two bubbles, make fourteen. Even indexes carry the sender's
 * name and odd ones go without, so the article at index 0 has one.
 */
export default function MessageTextSamples() {
  const { name, article, texts, caption } = words[useLanguage()];
  const time = (
    <span className="bubble-meta">
      {formatNumber(12)}:{formatNumber(41)}
    </span>
  );
  return (
    <main className="app-viewport overflow-y-auto">
      <div className="mx-auto grid w-full max-w-200 grid-cols-1 gap-2 px-3 pt-4 pb-24">
        {[article, ...texts].map((content, index) =>
          [false, true].map((isOwn) => (
            <div
              key={`${content} ${isOwn}`}
              className={`bubble ${isOwn ? 'bubble-out' : 'bubble-in'}`}
            >
              <MessageText
                content={content}
                isOwn={isOwn}
                senderName={index % 2 ? undefined : name}
                date="12:41"
                end={time}
              />
            </div>
          )),
        )}
        <p dir="auto" className="bubble bubble-in message-text">
          {renderInlineMarkdown(caption)}
        </p>
        <CallPill event={{ status: 'missed' }} />
        <CallPill event={{ status: 'ended', duration: 42, callType: 'video' }} />
      </div>
      <ArticleReaderLayer />
    </main>
  );
}
