/** Where examples for an AI are checked, and used. */
export default {
  'Training studio': 'استودیوی آموزش',
  'Loading training studio…': 'در حال بارگذاری استودیوی آموزش…',
  'AI Training Studio': 'استودیوی آموزش هوش مصنوعی',
  'Curate knowledge, approve datasets, and train your local model.':
    'دانش را گردآوری کنید، مجموعه‌داده را تأیید کنید و مدل محلی خود را آموزش دهید.',
  'Loading dataset studio…': 'در حال بارگذاری استودیوی آموزش…',
  'Training Studio is available to administrators only.':
    'استودیوی آموزش فقط برای مدیران در دسترس است.',
  'Your private dataset': 'مجموعه‌دادهٔ خصوصی شما',
  'Osmire Intelligence': 'هوش اسمایر',
  'Teach AI with examples': 'با نمونه به هوش مصنوعی بیاموزید',
  'Choose a conversation, check the questions and answers it produces, then download them or use them to train AI. A dataset is simply a collection of these examples.':
    'گفتگویی را انتخاب کنید، پرسش‌ها و پاسخ‌هایی را که از آن ساخته می‌شود بررسی کنید، سپس آن‌ها را دریافت کنید یا با آن‌ها هوش مصنوعی را آموزش دهید. مجموعه‌داده همان مجموعهٔ این نمونه‌هاست.',
  'Training steps': 'مراحل آموزش',
  'Choose a conversation': 'انتخاب گفتگو',
  'Remove private details first': 'اول اطلاعات خصوصی را بردارید',
  'Check the examples': 'بررسی نمونه‌ها',
  'Correct and approve answers': 'پاسخ‌ها را اصلاح و تأیید کنید',
  'Use your examples': 'استفاده از نمونه‌ها',
  'Download or train when ready': 'هر وقت آماده بود، دریافت یا آموزش',

  'Training service status': 'وضعیت سرویس آموزش',
  'Training availability could not yet be verified.': 'هنوز معلوم نیست آموزش در دسترس است یا نه.',
  'Model training status': 'وضعیت آموزش مدل',
  'A model training service is available.': 'یک سرویس آموزش مدل در دسترس است.',
  'Model fine-tuning is not configured on this server.': 'آموزش مدل روی این سرور تنظیم نشده است.',
  'Dataset creation: {0}. Local training: {1}. Adapter A/B test: {2}. Hosted training: {3}.':
    'ساخت مجموعه‌داده: {0}. آموزش محلی: {1}. مقایسهٔ پاسخ‌های آداپتور: {2}. آموزش میزبانی‌شده: {3}.',
  unavailable: 'در دسترس نیست',
  'available ({0})': 'در دسترس ({0})',
  'ready ({0} on {1})': 'آماده ({0} روی {1})',
  ready: 'آماده',
  active: 'فعال',
  'upload failed': 'بارگذاری ناموفق',
  'submission unknown': 'ارسال نامشخص',
  configured: 'تنظیم شده',
  'not configured': 'تنظیم نشده',
  'Creating or exporting examples does not update model weights. A completed training job creates a separate adapter or fine-tuned model. Dataset tools are admin-only; running shared or paid training also requires the AI permission. Chat AI and the training base model may differ on purpose.':
    'ساختن یا دریافت نمونه‌ها وزن‌های مدل را تغییر نمی‌دهد. هر آموزش کامل‌شده یک آداپتور یا مدل جداگانه می‌سازد. ابزارهای مجموعه‌داده فقط برای مدیران است؛ آموزش مشترک یا پولی به مجوز هوش مصنوعی هم نیاز دارد. هوش مصنوعی گفتگو و مدل پایهٔ آموزش ممکن است عمداً متفاوت باشند.',

  'Examples shown': 'نمونه‌های نمایش‌داده‌شده',
  'Awaiting review': 'در انتظار بررسی',
  Approved: 'تأییدشده',
  'Selected to use': 'انتخاب‌شده برای استفاده',
  'Could not refresh examples.': 'نمونه‌ها به‌روز نشدند.',

  'Only your own messages already opened on this device can be used. Start by choosing a conversation below. Nothing is sent until you review it and give permission.':
    'فقط پیام‌های خودتان که قبلاً روی این دستگاه باز شده‌اند قابل استفاده‌اند. با انتخاب گفتگویی در پایین شروع کنید. تا آن را بررسی نکنید و اجازه ندهید، چیزی فرستاده نمی‌شود.',
  'Select conversation': 'گفتگو را انتخاب کنید',
  'Conversation {0}': 'گفتگوی {0}',
  'No conversations are available yet. Open a chat from the chat list, then return here.':
    'هنوز گفتگویی در دسترس نیست. گفتگویی را از فهرست باز کنید و به اینجا برگردید.',

  'Check the questions and answers': 'بررسی پرسش‌ها و پاسخ‌ها',
  'Open each example. Check that the answer is correct and contains no private details, then approve it. Only approved examples can be used.':
    'هر نمونه را باز کنید. ببینید پاسخ درست است و اطلاعات خصوصی ندارد، سپس آن را تأیید کنید. فقط نمونه‌های تأییدشده قابل استفاده‌اند.',
  Topic: 'موضوع',
  'Minimum quality': 'کمترین کیفیت',
  '{0} / 5': '{0} از ۵',
  'Could not load training records.': 'نمونه‌های آموزشی بارگذاری نشدند.',
  'Loading your examples…': 'در حال بارگذاری نمونه‌های شما…',
  'No examples to review yet': 'هنوز نمونه‌ای برای بررسی نیست',
  'Choose a conversation in step 1 to create examples, or change the filters above.':
    'برای ساختن نمونه، در مرحلهٔ ۱ گفتگویی را انتخاب کنید یا فیلترهای بالا را تغییر دهید.',
  'Load more': 'نمایش بیشتر',
  'Needs review': 'نیازمند بررسی',
  'Not approved': 'تأییدنشده',
  'Example {0}': 'نمونهٔ {0}',
  '{0}/5 quality': 'کیفیت {0} از ۵',
  'Use this example': 'استفاده از این نمونه',
  'Review before selecting': 'پیش از انتخاب بررسی شود',
  'Review example': 'بررسی نمونه',
  'Review example {0}': 'بررسی نمونهٔ {0}',
  'Original messages, with private details removed': 'پیام‌های اصلی، بدون اطلاعات خصوصی',
  'What the AI will learn': 'آنچه هوش مصنوعی می‌آموزد',
  'Instructions for the AI (advanced)': 'دستور برای هوش مصنوعی (پیشرفته)',
  'Question someone might ask': 'پرسشی که ممکن است کسی بپرسد',
  'The answer AI should learn': 'پاسخی که هوش مصنوعی باید بیاموزد',
  'What did you change?': 'چه چیزی را تغییر دادید؟',
  'For example: corrected the delivery date': 'مثلاً: تاریخ تحویل اصلاح شد',
  'If you edit the question or answer, save your changes first. You can approve the saved version afterward.':
    'اگر پرسش یا پاسخ را ویرایش می‌کنید، اول تغییرات را ذخیره کنید. پس از آن می‌توانید نسخهٔ ذخیره‌شده را تأیید کنید.',
  'How useful is this example?': 'این نمونه چقدر مفید است؟',
  '1 · Poor': '۱ · ضعیف',
  '2 · Needs work': '۲ · نیازمند اصلاح',
  '3 · Useful': '۳ · مفید',
  '4 · Very useful': '۴ · بسیار مفید',
  '5 · Excellent': '۵ · عالی',
  'Previous versions': 'نسخه‌های قبلی',
  'Do not use': 'استفاده نشود',
  'Approve this example': 'تأیید این نمونه',
  'Your changes to this example are not saved yet.':
    'تغییرات شما در این نمونه هنوز ذخیره نشده است.',
  'Revision saved. Content edits require fresh approval.':
    'نسخهٔ تازه ذخیره شد. پس از ویرایش متن، تأیید دوباره لازم است.',
  'Revision {0} · Editor {1}': 'نسخهٔ {0} · ویرایشگر {1}',
  'Initial synthesis': 'نسخهٔ اول',

  'Use your approved examples': 'استفاده از نمونه‌های تأییدشده',
  'Select approved examples in step 2. You can download them as a file, or train and test AI on your local server.':
    'در مرحلهٔ ۲ نمونه‌های تأییدشده را انتخاب کنید. می‌توانید آن‌ها را به‌صورت فایل دریافت کنید یا هوش مصنوعی را روی سرور محلی خود آموزش دهید و بیازمایید.',
  '{0} approved examples selected': '{0} نمونهٔ تأییدشده انتخاب شده است',
  'Select all approved shown': 'انتخاب همهٔ تأییدشده‌های این فهرست',
  'Use all approved examples from all chats': 'استفاده از همهٔ نمونه‌های تأییدشدهٔ همهٔ گفتگوها',
  '{0} approved examples selected across all conversations and pages.':
    '{0} نمونهٔ تأییدشده از همهٔ گفتگوها و صفحه‌ها انتخاب شد.',
  'To continue, approve an example and check “Use this example” on its card.':
    'برای ادامه، نمونه‌ای را تأیید کنید و روی کارت آن «استفاده از این نمونه» را علامت بزنید.',
  'Download your examples': 'دریافت نمونه‌ها',
  'Save a training file to use later or give to your technical team. The standard format is a good starting point.':
    'یک فایل آموزشی ذخیره کنید تا بعداً از آن استفاده کنید یا به گروه فنی خود بدهید. قالب استاندارد برای شروع مناسب است.',
  'File format': 'قالب فایل',
  'Standard training file (recommended)': 'فایل آموزشی استاندارد (پیشنهادی)',
  'Osmire archive with provenance': 'بایگانی اسمایر همراه با منبع نمونه‌ها',
  'For Unsloth / Hugging Face': 'برای Unsloth / Hugging Face',
  'For LLaMA-Factory': 'برای LLaMA-Factory',
  'Download examples': 'دریافت نمونه‌ها',
  'Download {0} examples': 'دریافت {0} نمونه',
  'Your training file was downloaded and checked for integrity.':
    'فایل آموزشی شما دریافت شد و درستی آن بررسی شد.',

  'Optional: train and test': 'اختیاری: آموزش و آزمایش',
  'Train AI, then try it out': 'هوش مصنوعی را آموزش دهید و بیازمایید',
  'Training helps AI learn from the examples you selected. It needs a configured local training server. Afterward, ask a question to compare the original and trained answers.':
    'آموزش کمک می‌کند هوش مصنوعی از نمونه‌های انتخاب‌شدهٔ شما بیاموزد. این کار به یک سرور آموزش محلی نیاز دارد. پس از آن پرسشی بپرسید و پاسخ پیش و پس از آموزش را مقایسه کنید.',
  'Restore the original version before starting another training run.':
    'پیش از شروع آموزشی دیگر، نسخهٔ اصلی را برگردانید.',
  'Your examples will be sent to your configured local training server.':
    'نمونه‌های شما به سرور آموزش محلی تنظیم‌شده فرستاده می‌شوند.',
  'Approve and select examples in step 2 to enable training.':
    'برای آموزش، در مرحلهٔ ۲ نمونه‌هایی را تأیید و انتخاب کنید.',
  'Checking training availability…': 'در حال بررسی در دسترس بودن آموزش…',
  'Local training is unavailable here. Configure a compatible training worker (GPU or explicitly allowed CPU), or use dataset export and an eligible hosted provider below.':
    'آموزش محلی اینجا در دسترس نیست. یک سرویس آموزش سازگار (GPU، یا CPU اگر صریحاً مجاز باشد) تنظیم کنید، یا نمونه‌ها را دریافت کنید و از ارائه‌دهندهٔ مجاز در پایین استفاده کنید.',
  'Training can run and save an adapter. Loading it for A/B answers needs a separate local inference server (`AI_TRAINING_INFERENCE_BASE_URL`). Chat AI can stay on its current provider.':
    'آموزش انجام می‌شود و آداپتور ذخیره می‌شود. بارگذاری آن برای مقایسهٔ پاسخ‌ها به یک سرور استنتاج محلی جداگانه نیاز دارد (`AI_TRAINING_INFERENCE_BASE_URL`). هوش مصنوعی گفتگو می‌تواند نزد ارائه‌دهندهٔ فعلی بماند.',
  'This worker is running CPU training for a small verification model. Expect slow runs; production fine-tuning should use a GPU worker.':
    'این سرویس یک مدل کوچک آزمایشی را روی CPU آموزش می‌دهد و کند است؛ برای آموزش واقعی از GPU استفاده کنید.',
  'Previous training runs': 'آموزش‌های قبلی',
  'Select a saved run': 'یک آموزش ذخیره‌شده را انتخاب کنید',
  'Advanced training settings': 'تنظیمات پیشرفتهٔ آموزش',
  'Adapter size': 'اندازهٔ آداپتور',
  'Small · rank 8 (default)': 'کوچک · رتبهٔ ۸ (پیش‌فرض)',
  'Larger · rank 16': 'بزرگ‌تر · رتبهٔ ۱۶',
  'An adapter is a small set of learned changes added to the original AI model. Leave the default unless your technical team suggests otherwise.':
    'آداپتور مجموعهٔ کوچکی از آموخته‌هاست که به مدل اصلی افزوده می‌شود. پیش‌فرض را تغییر ندهید، مگر آنکه گروه فنی شما پیشنهاد کند.',
  'Start training': 'شروع آموزش',
  'Training in progress…': 'آموزش در جریان است…',
  'Stop training': 'توقف آموزش',
  'Select approved examples above to get started.':
    'برای آغاز، نمونه‌های تأییدشده را در بالا انتخاب کنید.',
  'Connecting to the training server…': 'در حال اتصال به سرور آموزش…',
  'Learning from your selected examples…': 'در حال آموختن از نمونه‌های انتخاب‌شدهٔ شما…',
  'Training finished and the adapter was saved. Choose “Try the trained version” to test its answers.':
    'آموزش پایان یافت و آداپتور ذخیره شد. برای آزمودن پاسخ‌ها «آزمودن نسخهٔ آموزش‌دیده» را انتخاب کنید.',
  'Learning progress': 'پیشرفت یادگیری',
  'Step {0} · About {1} seconds remaining': 'گام {0} · حدود {1} ثانیه مانده',
  'Training error over time; lower values mean a closer fit to the examples':
    'خطای آموزش در طول زمان؛ هرچه کمتر باشد، به نمونه‌ها نزدیک‌تر است',
  'The line shows training error. Lower values mean a closer fit to your examples, but you still need to check the answers below.':
    'این خط خطای آموزش را نشان می‌دهد. هرچه پایین‌تر باشد، به نمونه‌های شما نزدیک‌تر است، اما باز هم باید پاسخ‌های پایین را بررسی کنید.',
  'Technical measurements': 'اندازه‌گیری‌های فنی',
  'Loss {0} · Epoch {1} · {2} tokens/s · Learning rate {3}':
    'خطا {0} · دور {1} · {2} توکن در ثانیه · نرخ یادگیری {3}',
  'Saved training result': 'نتیجهٔ ذخیره‌شدهٔ آموزش',
  '{0} examples · {1} optimizer steps': '{0} نمونه · {1} گام بهینه‌سازی',
  'trained on {0}': 'آموزش‌دیده روی {0}',
  'Adapter SHA-256: {0}': 'SHA-256 آداپتور: {0}',

  'Compare the answers': 'مقایسهٔ پاسخ‌ها',
  'When training finishes, enable the trained version for testing. This does not change the AI used across your app.':
    'پس از پایان آموزش، نسخهٔ آموزش‌دیده را برای آزمایش فعال کنید. هوش مصنوعی بقیهٔ برنامه تغییر نمی‌کند.',
  'Try the trained version': 'آزمودن نسخهٔ آموزش‌دیده',
  'Restore the original version': 'بازگرداندن نسخهٔ اصلی',
  '{0} ({1} seconds)': '{0} ({1} ثانیه)',
  'Trained version ready to test': 'نسخهٔ آموزش‌دیده آمادهٔ آزمایش است',
  'Original version restored': 'نسخهٔ اصلی برگشت',
  'Ask something related to your examples, such as: What is our process for approving a purchase?':
    'پرسشی مربوط به نمونه‌هایتان، مثلاً: روند تأیید خرید در شرکت ما چیست؟',
  'Remove private names and project details from your question before sending it.':
    'پیش از فرستادن، نام‌های خصوصی و جزئیات پروژه را از پرسش خود بردارید.',
  'Ask both versions': 'پرسیدن از هر دو نسخه',
  'Finish training and choose “Try the trained version” to enable this comparison.':
    'برای این مقایسه، آموزش را به پایان برسانید و «آزمودن نسخهٔ آموزش‌دیده» را انتخاب کنید.',
  'Before training': 'پیش از آموزش',
  'After training': 'پس از آموزش',
  'Answered in {0} seconds': 'پاسخ در {0} ثانیه',
  'Model details': 'جزئیات مدل',
  '{0} tokens': '{0} توکن',
  'Unknown tokens': 'تعداد توکن نامعلوم',
  '{0} seconds': '{0} ثانیه',

  'Train through an API provider': 'آموزش نزد یک ارائه‌دهندهٔ API',
  'Only models supported by the configured training provider can be fine-tuned. Other models can use your downloaded examples with their supported customization tools.':
    'فقط مدل‌هایی را می‌توان آموزش داد که ارائه‌دهندهٔ تنظیم‌شده پشتیبانی می‌کند. برای مدل‌های دیگر، نمونه‌های دریافت‌شده را با ابزارهای خودشان به کار ببرید.',
  'Training model': 'مدل آموزش',
  'Provider receiving the dataset: {0}. Provider retention and training charges apply. Withdrawing chat permission cannot erase a file already uploaded or undo completed training.':
    'ارائه‌دهنده‌ای که مجموعه‌داده را می‌گیرد: {0}. قواعد نگهداری و هزینهٔ آموزش آن ارائه‌دهنده اعمال می‌شود. پس گرفتن اجازهٔ گفتگو، فایل فرستاده‌شده را پاک نمی‌کند و آموزش انجام‌شده را برنمی‌گرداند.',
  'I approve sending these {0} reviewed examples to this provider and starting a paid training job.':
    'می‌پذیرم که این {0} نمونهٔ بررسی‌شده به این ارائه‌دهنده فرستاده شود و یک آموزش پولی شروع شود.',
  'Submit training job': 'ثبت آموزش',
  'Hosted training is not configured or is disabled by the local data policy. Your approved dataset can still be downloaded.':
    'آموزش میزبانی‌شده تنظیم نشده یا سیاست دادهٔ این سرور آن را غیرفعال کرده است. مجموعه‌دادهٔ تأییدشده را همچنان می‌توانید دریافت کنید.',
  'Shared GPU and paid API training require an administrator with AI access. You can curate and export your own dataset.':
    'آموزش روی GPU مشترک و آموزش پولی به مدیری با دسترسی هوش مصنوعی نیاز دارد. شما می‌توانید مجموعه‌دادهٔ خود را بسازید و دریافت کنید.',
  'Submission recorded. Refresh its status to follow provider progress. Repeating the same submission recovers this job.':
    'درخواست ثبت شد. برای دیدن پیشرفت، وضعیت آن را تازه کنید. تکرار همین درخواست، همین آموزش را برمی‌گرداند.',
  'Ready for a new training run. Review the selected examples and approve a new submission.':
    'آمادهٔ آموزشی تازه. نمونه‌های انتخاب‌شده را بررسی و درخواست تازه را تأیید کنید.',
  'Reload job history': 'بارگذاری دوبارهٔ آموزش‌ها',
  'The provider may have accepted this job. Refresh to reconcile it before starting another submission.':
    'شاید ارائه‌دهنده این آموزش را پذیرفته باشد. پیش از درخواستی دیگر، وضعیت آن را تازه کنید.',
  'Trained model: {0}': 'مدل آموزش‌دیده: {0}',
  'Refresh status': 'تازه کردن وضعیت',
  'Cancel job': 'لغو آموزش',
  'Prepare a new run': 'آماده کردن آموزشی تازه',
  'Compare this model': 'مقایسهٔ این مدل',
  'Held-out question for both models': 'پرسشی تازه برای هر دو مدل',
  'Remove private names and project details. This question is sent to the training provider for both models; inference charges apply.':
    'نام‌های خصوصی و جزئیات پروژه را بردارید. این پرسش برای هر دو مدل به ارائه‌دهندهٔ آموزش فرستاده می‌شود و هزینه دارد.',
  'Ask baseline and trained model': 'پرسیدن از مدل پایه و آموزش‌دیده',
  Baseline: 'مدل پایه',
  'Trained model': 'مدل آموزش‌دیده',
} as Record<string, string>;
