/*
 * Shows the block editor with a sample article and, behind a button, the composer, without sending
 * anything. The editor's changes are dropped, and the composer's sending is a timer that answers
 * true after 600 ms, long enough to see the loading button and then the success path.
 */
import { useState } from 'react';
import { useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { ArticleBlockEditor } from './ArticleBlockEditor';
import { ArticleComposerModal } from './ArticleComposerModal';

/**
 * Looked up by what useLanguage returns, so each language needs an entry of its own here.
 */
const articles = {
  en: '# The upper trail, hour by hour\n\nWhere to rest, where the **water** is, and the one turn that everybody misses.\n\n## What to bring\n\n- [x] Two thermoses\n- [ ] The map\n\n| Time | Place |\n| :--- | :--- |\n| 9:00 | North gate |\n| 13:00 | Lake |\n\n> Go slowly.\n\n```bash\nsudo hike --early\n```\n\n---\n\nSee you there.',
  fa: '# مسیر بالایی، ساعت به ساعت\n\nکجا بایستیم، **آب** کجاست، و پیچی که همه از آن می‌گذرند.\n\n## وسایل\n\n- [x] دو فلاسک\n- [ ] نقشه\n\n| ساعت | جا |\n| :--- | :--- |\n| ۹:۰۰ | دروازهٔ شمالی |\n| ۱۳:۰۰ | دریاچه |\n\n> آهسته بروید.\n\n```bash\nsudo hike --early\n```\n\n---\n\nآنجا می‌بینمتان.',
};

export default function ArticleSamples() {
  // Also serves as the editor's key: a change of language mounts a new editor with the other text.
  const article = articles[useLanguage()];
  const [isOpen, setOpen] = useState(false);
  return (
    <main className="app-viewport overflow-y-auto">
      <div className="mx-auto grid w-full max-w-200 gap-3 px-3 pt-4 pb-24">
        <Button onClick={() => setOpen(true)}>New article</Button>
        <div className="pane">
          <ArticleBlockEditor key={article} initialMarkdown={article} onChange={() => undefined} />
        </div>
      </div>
      <ArticleComposerModal
        open={isOpen}
        onClose={() => setOpen(false)}
        onSendArticle={() => new Promise((resolve) => setTimeout(resolve, 600, true))}
      />
    </main>
  );
}
