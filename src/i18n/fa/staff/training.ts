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
    'پیش از بارگیری یا آموزش، بین ۱ تا ۵۰۰ نمونهٔ تأییدشده انتخاب کنید.',
  'The example contains invalid text or private details. Review and remove sensitive information before saving.':
    'این نمونه متن نامعتبر یا اطلاعات خصوصی دارد. پیش از ذخیره، آن را بررسی کنید و اطلاعات حساس را بردارید.',
  'The local training worker is not ready. Its GPU, model, and dependencies need to be configured.':
    'سرویس آموزش محلی آماده نیست. باید پردازندهٔ گرافیکی، مدل و پیش‌نیازهای آن تنظیم شود.',
  'The local training worker cannot be reached. Your approved examples can still be downloaded.':
    'سرویس آموزش محلی در دسترس نیست. نمونه‌های تأییدشده را همچنان می‌توانید بارگیری کنید.',
  'The worker did not confirm a saved adapter covering every selected example. This run was not marked successful. Update or inspect the training worker.':
    'سرویس آموزش تأیید نکرد که آداپتوری با همهٔ نمونه‌های انتخاب‌شده ذخیره شده است. این اجرا موفق به شمار نیامد. سرویس آموزش را به‌روز یا بررسی کنید.',
  'Training can save an adapter, but A/B testing needs a local inference server with LoRA load support. Ask the operator to set AI_TRAINING_INFERENCE_BASE_URL.':
    'آموزش می‌تواند آداپتور را ذخیره کند، اما مقایسهٔ پاسخ‌ها به یک سرور استنتاج محلی با پشتیبانی از بارگذاری LoRA نیاز دارد. از گردانندهٔ سرور بخواهید AI_TRAINING_INFERENCE_BASE_URL را تنظیم کند.',
  'Local training needs AI_TRAINING_BASE_MODEL (or a local AI_CORE_MODEL). Chat AI can stay on a separate cloud model.':
    'آموزش محلی به AI_TRAINING_BASE_MODEL (یا یک AI_CORE_MODEL محلی) نیاز دارد. هوش مصنوعی گفتگو می‌تواند روی یک مدل ابری جداگانه بماند.',
  'The training progress stream grew too large and was stopped. The job was cancelled safely; try again with fewer examples.':
    'جریان پیشرفت آموزش بیش از اندازه بزرگ شد و متوقف شد. کار بی‌خطر لغو شد؛ با نمونه‌های کمتری دوباره تلاش کنید.',
  'Hosted training is not enabled here. Download your approved dataset or configure an eligible training provider.':
    'آموزش میزبانی‌شده اینجا فعال نیست. مجموعه‌دادهٔ تأییدشده را بارگیری کنید یا یک ارائه‌دهندهٔ مجاز تنظیم کنید.',
  'This model is not enabled for training. Choose a model supported by your training provider.':
    'این مدل برای آموزش فعال نیست. مدلی را انتخاب کنید که ارائه‌دهندهٔ آموزش شما پشتیبانی می‌کند.',
  'The AI provider changed. Reload and review the new provider before sharing data.':
    'ارائه‌دهندهٔ هوش مصنوعی تغییر کرده است. پیش از فرستادن داده، صفحه را دوباره بارگذاری کنید و ارائه‌دهندهٔ تازه را بررسی کنید.',
  'Training is not set up on this server yet. Ask your server administrator to connect the local training service. You can still review and download examples.':
    'آموزش هنوز روی این سرور راه‌اندازی نشده است. از مدیر سرور بخواهید سرویس آموزش محلی را وصل کند. نمونه‌ها را همچنان می‌توانید بررسی و بارگیری کنید.',
  'The adapter was trained, but compare/load needs a local inference server. Export still works. Ask the operator to configure AI_TRAINING_INFERENCE_BASE_URL.':
    'آداپتور آموزش دید، اما مقایسه و بارگذاری آن به یک سرور استنتاج محلی نیاز دارد. بارگیری همچنان کار می‌کند. از گردانندهٔ سرور بخواهید AI_TRAINING_INFERENCE_BASE_URL را تنظیم کند.',
  'The hourly training request limit has been reached. Try again later.':
    'به سقف ساعتی درخواست‌های آموزش رسیده‌اید. بعداً دوباره تلاش کنید.',
  'The training server is busy. Please try again in a few minutes.':
    'سرور آموزش مشغول است. چند دقیقهٔ دیگر دوباره تلاش کنید.',
  'Permission or an example has changed. Review your selection and permissions before trying again.':
    'اجازه یا یکی از نمونه‌ها تغییر کرده است. پیش از تلاش دوباره، انتخاب و اجازه‌هایتان را بررسی کنید.',
  'Some private details may remain. Remove phone numbers, account details, or passwords and try again.':
    'شاید هنوز اطلاعات خصوصی مانده باشد. شماره‌های تلفن، اطلاعات حساب یا گذرواژه‌ها را بردارید و دوباره تلاش کنید.',
  'This example was changed elsewhere. Reload the list and review the latest version.':
    'این نمونه جای دیگری تغییر کرده است. فهرست را دوباره بارگذاری کنید و تازه‌ترین نسخه را ببینید.',
  'Training was stopped. You can start again when ready.':
    'آموزش متوقف شد. هر وقت آماده بودید می‌توانید دوباره آغاز کنید.',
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
} as Record<string, string>;
