/** Examples for an AI, made of one's own messages. */
export default {
  'These messages do not contain enough information for a training example. Choose messages with a question, explanation, decision, or procedure.':
    'این پیام‌ها برای ساختن یک نمونهٔ آموزشی اطلاعات کافی ندارند. پیام‌هایی را انتخاب کنید که پرسش، توضیح، تصمیم یا روش کاری در آن‌ها باشد.',
  'The AI returned an invalid training example. Your preview is still here; try creating the example again.':
    'هوش مصنوعی نمونهٔ آموزشی نامعتبری برگرداند. پیش‌نمایش شما هنوز اینجاست؛ دوباره نمونه را بسازید.',
  'The AI could not support its example with a quote from your selected messages. No example was saved. Try a clearer, focused selection.':
    'هوش مصنوعی نتوانست نمونه‌اش را با نقل‌قولی از پیام‌های انتخاب‌شده پشتیبانی کند. نمونه‌ای ذخیره نشد. پیام‌هایی روشن‌تر و مرتبط‌تر انتخاب کنید.',
  'The configured AI provider rejected the request. The server administrator needs to check its model, credentials, and account limits.':
    'ارائه‌دهندهٔ هوش مصنوعی درخواست را نپذیرفت. مدیر سرور باید مدل، اطلاعات ورود و محدودیت‌های حساب آن را بررسی کند.',
  'The AI response was interrupted. Your preview is still here; try again.':
    'پاسخ هوش مصنوعی نیمه‌کاره ماند. پیش‌نمایش شما هنوز اینجاست؛ دوباره تلاش کنید.',
  'The AI provider returned an unreadable response. No example was saved.':
    'پاسخ ارائه‌دهندهٔ هوش مصنوعی خوانا نبود. نمونه‌ای ذخیره نشد.',
  'This example already exists. Find it in the review list instead of creating it again.':
    'این نمونه از پیش وجود دارد. به‌جای ساختن دوباره، آن را در فهرست بررسی پیدا کنید.',
  'Choose a smaller selection with substantive messages. Greetings alone cannot create a training example.':
    'پیام‌های کمتر و پرمحتواتری انتخاب کنید. از احوال‌پرسی به‌تنهایی نمی‌توان نمونهٔ آموزشی ساخت.',
  'The selected messages are invalid or too numerous. Prepare a new preview with up to 100 messages.':
    'پیام‌های انتخاب‌شده نامعتبرند یا تعدادشان زیاد است. پیش‌نمایش تازه‌ای با حداکثر ۱۰۰ پیام آماده کنید.',
  'Select between 1 and 500 currently approved examples before downloading or training.':
    'پیش از دانلود یا آموزش، بین ۱ تا ۵۰۰ نمونهٔ تأییدشده انتخاب کنید.',
  'The example contains invalid text or private details. Review and remove sensitive information before saving.':
    'این نمونه متن نامعتبر یا اطلاعات خصوصی دارد. پیش از ذخیره، آن را بررسی کنید و اطلاعات حساس را بردارید.',
  'The local training worker is not ready. Its GPU, model, and dependencies need to be configured.':
    'سرویس آموزش محلی آماده نیست. باید پردازندهٔ گرافیکی، مدل و پیش‌نیازهای آن تنظیم شود.',
  'The local training worker cannot be reached. Your approved examples can still be downloaded.':
    'سرویس آموزش محلی در دسترس نیست. نمونه‌های تأییدشده را همچنان می‌توانید دانلود کنید.',
  'The worker did not confirm a saved adapter covering every selected example. This run was not marked successful. Update or inspect the training worker.':
    'سرویس آموزش تأیید نکرد که آداپتوری با همهٔ نمونه‌های انتخاب‌شده ذخیره شده است. این اجرا موفق به شمار نیامد. سرویس آموزش را به‌روز یا بررسی کنید.',
  'Training can save an adapter, but A/B testing needs a local inference server with LoRA load support. Ask the operator to set AI_TRAINING_INFERENCE_BASE_URL.':
    'آموزش می‌تواند آداپتور را ذخیره کند، اما مقایسهٔ پاسخ‌ها به یک سرور استنتاج محلی با پشتیبانی از بارگذاری LoRA نیاز دارد. از گردانندهٔ سرور بخواهید AI_TRAINING_INFERENCE_BASE_URL را تنظیم کند.',
  'Local training needs AI_TRAINING_BASE_MODEL (or a local AI_CORE_MODEL). Chat AI can stay on a separate cloud model.':
    'آموزش محلی به AI_TRAINING_BASE_MODEL (یا یک AI_CORE_MODEL محلی) نیاز دارد. هوش مصنوعی گفتگو می‌تواند روی یک مدل ابری جداگانه بماند.',
  'The training progress stream grew too large and was stopped. The job was cancelled safely; try again with fewer examples.':
    'جریان پیشرفت آموزش بیش از اندازه بزرگ شد و متوقف شد. کار بی‌خطر لغو شد؛ با نمونه‌های کمتری دوباره تلاش کنید.',
  'Hosted training is not enabled here. Download your approved dataset or configure an eligible training provider.':
    'آموزش میزبانی‌شده اینجا فعال نیست. مجموعه‌دادهٔ تأییدشده را دانلود کنید یا یک ارائه‌دهندهٔ مجاز تنظیم کنید.',
  'This model is not enabled for training. Choose a model supported by your training provider.':
    'این مدل برای آموزش فعال نیست. مدلی را انتخاب کنید که ارائه‌دهندهٔ آموزش شما پشتیبانی می‌کند.',
  'The AI provider changed. Reload and review the new provider before sharing data.':
    'ارائه‌دهندهٔ هوش مصنوعی تغییر کرده است. پیش از فرستادن داده، صفحه را دوباره بارگذاری کنید و ارائه‌دهندهٔ تازه را بررسی کنید.',
  'Training is not set up on this server yet. Ask your server administrator to connect the local training service. You can still review and download examples.':
    'آموزش هنوز روی این سرور راه‌اندازی نشده است. از مدیر سرور بخواهید سرویس آموزش محلی را وصل کند. نمونه‌ها را همچنان می‌توانید بررسی و دانلود کنید.',
  'The adapter was trained, but compare/load needs a local inference server. Export still works. Ask the operator to configure AI_TRAINING_INFERENCE_BASE_URL.':
    'آداپتور آموزش دید، اما مقایسه و بارگذاری آن به یک سرور استنتاج محلی نیاز دارد. دانلود همچنان کار می‌کند. از گردانندهٔ سرور بخواهید AI_TRAINING_INFERENCE_BASE_URL را تنظیم کند.',
  'The hourly training request limit has been reached. Try again later.':
    'به سقف ساعتی درخواست‌های آموزش رسیده‌اید. بعداً دوباره تلاش کنید.',
  'The training server is busy. Please try again in a few minutes.':
    'سرور آموزش مشغول است. چند دقیقهٔ دیگر دوباره تلاش کنید.',
  'Permission or an example has changed. Review your selection and permissions before trying again.':
    'اجازه یا یکی از نمونه‌ها تغییر کرده است. پیش از تلاش دوباره، انتخاب و اجازه‌هایتان را بررسی کنید.',
  'Some private details may remain. Remove phone numbers, account details, or passwords and try again.':
    'شاید هنوز اطلاعات خصوصی مانده باشد. شماره‌های تلفن، اطلاعات حساب یا رمزهای عبور را بردارید و دوباره تلاش کنید.',
  'This example was changed elsewhere. Reload the list and review the latest version.':
    'این نمونه جای دیگری تغییر کرده است. فهرست را دوباره بارگذاری کنید و تازه‌ترین نسخه را ببینید.',
  'Training was stopped. You can start again when ready.':
    'آموزش متوقف شد. هر وقت آماده بودید می‌توانید دوباره شروع کنید.',
  'Your access could not be verified. Sign in again; shared training requires the AI administrator permission.':
    'دسترسی شما تأیید نشد. دوباره وارد شوید؛ آموزش مشترک به اجازهٔ مدیریت هوش مصنوعی نیاز دارد.',
  'The server could not be reached. Check your connection and try again.':
    'سرور در دسترس نبود. اتصال خود را بررسی کنید و دوباره تلاش کنید.',
  'This action failed ({0}). Your current preview has been kept. Try again or share this error code for diagnosis.':
    'این کار انجام نشد ({0}). پیش‌نمایش فعلی شما حفظ شده است. دوباره تلاش کنید یا این کد خطا را برای بررسی بفرستید.',
  'This action failed. Your current preview has been kept. Try again or share this error code for diagnosis.':
    'این کار انجام نشد. پیش‌نمایش فعلی شما حفظ شده است. دوباره تلاش کنید یا این خطا را برای بررسی گزارش دهید.',
  'Dataset checksum verification failed': 'درستی مجموعه‌داده تأیید نشد',
  'History cursor did not advance': 'خواندن پیام‌های قدیمی‌تر پیش نرفت',

  'Personal knowledge': 'دانش شخصی',
  'Energy & engineering': 'انرژی و مهندسی',
  Finance: 'مالی',
  Purchasing: 'خرید',
  Legal: 'حقوقی',

  'Training dataset consent': 'اجازهٔ استفاده در مجموعه‌دادهٔ آموزشی',
  'Protect private details': 'محافظت از اطلاعات خصوصی',
  'First, make a preview on this device. Phone numbers and common secrets are removed automatically. Add names and project details below that should also be hidden, then check the preview yourself.':
    'اول روی همین دستگاه پیش‌نمایش بسازید. شماره‌های تلفن و رمزهای رایج خودکار برداشته می‌شوند. نام‌ها و جزئیات پروژه‌هایی را که آن‌ها هم باید پنهان شوند پایین بنویسید و سپس خودتان پیش‌نمایش را بررسی کنید.',
  'Names or projects to hide': 'نام‌ها یا پروژه‌هایی که باید پنهان شوند',
  'Ada Lovelace\nProject Northern Light': 'سارا احمدی\nپروژهٔ سپیده',
  'What are these messages about?': 'این پیام‌ها دربارهٔ چیست؟',
  'Please wait…': 'کمی صبر کنید…',
  'Preview messages safely': 'پیش‌نمایش امن پیام‌ها',
  'Could not check the AI provider. Reload before sending any messages.':
    'ارائه‌دهندهٔ هوش مصنوعی بررسی نشد. پیش از فرستادن هر پیامی، صفحه را دوباره بارگذاری کنید.',
  'Local preparation failed. No transcript was sent.':
    'آماده‌سازی روی دستگاه انجام نشد. هیچ متنی فرستاده نشد.',
  'Review every line below. Remove any remaining names, addresses, project names, or secrets before consenting.':
    'همهٔ خط‌های زیر را بررسی کنید. پیش از اجازه دادن، هر نام، نشانی، نام پروژه یا رمزی را که مانده است بردارید.',
  'Open this chat first to decrypt your messages locally. Only your own locally decrypted messages are eligible.':
    'اول این گفتگو را باز کنید تا پیام‌هایتان روی دستگاه رمزگشایی شوند. فقط پیام‌های خودتان که روی این دستگاه رمزگشایی شده‌اند قابل استفاده‌اند.',
  'Message {0}': 'پیام {0}',
  'Too short or a greeting; will not be sent': 'کوتاه یا احوال‌پرسی است؛ فرستاده نمی‌شود',
  'Check for private details': 'از نظر اطلاعات خصوصی بررسی کنید',
  'Long message shortened to the first {0} characters': 'پیام بلند بود و فقط {0} حرف اول آن ماند',
  'Scrubbed source {0}': 'متن پاک‌سازی‌شدهٔ {0}',
  'AI receiving this selection: {0} at {1}. {2}':
    'هوش مصنوعی دریافت‌کنندهٔ این متن‌ها: {0} در {1}. {2}',
  'This is an external provider; its retention policy applies.':
    'این ارائه‌دهنده بیرونی است و سیاست نگهداری دادهٔ خودش را دارد.',
  'Processing uses the configured local service.': 'پردازش با سرویس محلی تنظیم‌شده انجام می‌شود.',
  'AI distillation is unavailable. You can still prepare a private preview.':
    'ساختن نمونه با هوش مصنوعی در دسترس نیست. همچنان می‌توانید پیش‌نمایش خصوصی بسازید.',
  'I checked these messages and removed private details. I allow this reviewed text to be sent to the configured AI service to create a training example.':
    'این پیام‌ها را بررسی کردم و اطلاعات خصوصی را برداشتم. اجازه می‌دهم این متن بررسی‌شده برای ساختن نمونهٔ آموزشی به سرویس هوش مصنوعی تنظیم‌شده فرستاده شود.',
  'Send reviewed messages and create example': 'فرستادن پیام‌های بررسی‌شده و ساختن نمونه',
  'Your example is ready. Continue to step 2 in the Training Studio to check the question and answer.':
    'نمونهٔ شما آماده است. برای بررسی پرسش و پاسخ، به گام ۲ در استودیوی آموزش بروید.',
  'Manage permission': 'مدیریت اجازه',
  'Withdrawing permission blocks future training and downloads for this conversation. It cannot recall files already downloaded or undo earlier training.':
    'با پس گرفتن اجازه، آموزش و دانلود بعدی از این گفتگو بسته می‌شود. فایل‌های دانلودشده برنمی‌گردند و آموزش‌های قبلی پاک نمی‌شوند.',
  'Withdraw permission for this conversation': 'پس گرفتن اجازهٔ این گفتگو',
  'Permission revoked and further use blocked. Some provider files or adapters remain; an administrator must finish cleanup. Completed training cannot be undone.':
    'اجازه پس گرفته شد و استفادهٔ بعدی بسته شد. برخی فایل‌ها یا آداپتورها نزد ارائه‌دهنده مانده‌اند؛ یک مدیر باید پاک‌سازی را تمام کند. آموزش انجام‌شده برگشت‌پذیر نیست.',
  'Consent revoked. Future export and training are blocked for this chat.':
    'اجازه پس گرفته شد. دانلود و آموزش بعدی از این گفتگو بسته است.',
  'Could not revoke consent.': 'اجازه پس گرفته نشد.',

  'Prepare data from all my chats': 'آماده‌سازی داده از همهٔ گفتگوهایم',
  'Reads your full available chat history, including conversations you have not opened recently. Only your own text messages are included. Encrypted messages are decrypted on this device; unreadable messages and inaccessible history are reported.':
    'همهٔ تاریخچهٔ در دسترس گفتگوهایتان را می‌خواند، حتی گفتگوهایی که تازگی باز نکرده‌اید. فقط پیام‌های متنی خودتان استفاده می‌شوند. پیام‌های رمزگذاری‌شده روی همین دستگاه رمزگشایی می‌شوند و پیام‌های ناخوانا و تاریخچهٔ ناموجود گزارش می‌شوند.',
  'Names or project details to hide': 'نام‌ها یا جزئیات پروژه که باید پنهان شوند',
  'One name or phrase per line': 'در هر خط یک نام یا عبارت',
  'Prepare all chats locally': 'آماده‌سازی همهٔ گفتگوها روی دستگاه',
  'Reading your conversation list…': 'در حال خواندن فهرست گفتگوها…',
  'Prepared {0} of {1} conversations…': '{0} از {1} گفتگو آماده شد…',
  '{0} text sections prepared from your messages. {1} messages could not be decrypted. {2} conversations could not be fully read.':
    '{0} بخش متنی از پیام‌های شما آماده شد. {1} پیام رمزگشایی نشد. {2} گفتگو کامل خوانده نشد.',
  'This preview is incomplete; retry preparation to include missing history.':
    'این پیش‌نمایش کامل نیست؛ برای افزودن بخش‌های جامانده دوباره آماده‌سازی کنید.',
  'Review your data · {0} text sections · {1} batches':
    'بررسی داده‌های شما · {0} بخش متنی · {1} دسته',
  'Conversation {0} · Message {1}': 'گفتگوی {0} · پیام {1}',
  'Greeting or short text; excluded': 'احوال‌پرسی یا متن کوتاه؛ کنار گذاشته شد',
  'Reviewed text will be sent to {0} at {1}.': 'متن بررسی‌شده به {0} در {1} فرستاده می‌شود.',
  'No AI provider is available to create examples.':
    'هیچ ارائه‌دهندهٔ هوش مصنوعی‌ای برای ساختن نمونه در دسترس نیست.',
  'Each conversation keeps its own permission and source history.':
    'هر گفتگو اجازه و تاریخچهٔ منبع خودش را نگه می‌دارد.',
  'I reviewed these messages and authorize sending the cleaned text to this provider to create training examples.':
    'این پیام‌ها را بررسی کردم و اجازه می‌دهم متن پاک‌سازی‌شده برای ساختن نمونه‌های آموزشی به این ارائه‌دهنده فرستاده شود.',
  'Continue {0} remaining batches': 'ادامهٔ {0} دستهٔ باقی‌مانده',
  'Create examples from all reviewed chats': 'ساختن نمونه از همهٔ گفتگوهای بررسی‌شده',
  'Creation follows the server’s hourly request limit. Completed batches are kept if you stop; keep this page open to continue the remaining batches later. Creating examples does not train a model.':
    'ساختن نمونه‌ها تابع سقف ساعتی درخواست‌های سرور است. اگر متوقف کنید، دسته‌های انجام‌شده می‌مانند؛ برای ادامهٔ بقیه این صفحه را باز نگه دارید. ساختن نمونه، مدلی را آموزش نمی‌دهد.',
  'Creating example {0} of {1}…': 'در حال ساختن نمونهٔ {0} از {1}…',
  '{0} examples created; {1} already existed. Review and approve them below before starting model training.':
    '{0} نمونه ساخته شد؛ {1} نمونه از پیش وجود داشت. پیش از شروع آموزش مدل، آن‌ها را پایین بررسی و تأیید کنید.',
  '{0} batches held too little to learn from.': 'در {0} دسته چیزی برای یاد گرفتن نبود.',
  '{0} examples created; {1} batches remain.': '{0} نمونه ساخته شد؛ {1} دسته مانده است.',
} as Record<string, string>;
