/** Boards, and plans for them. */
export default {
  Ready: 'آماده',
  Idea: 'ایده',
  Research: 'پژوهش',
  'This board changed. The latest version is loaded. Review your changes and try again.':
    'این برد تغییر کرد و تازه‌ترین نسخه آمده است. تغییرهای خود را بازبینی و دوباره تلاش کنید.',
  'You do not have permission to make this change.': 'اجازهٔ این تغییر را ندارید.',
  'No Osmire account has that username.': 'هیچ حسابی در اُزمایر این نام کاربری را ندارد.',
  'This board is unavailable or you no longer have access.':
    'این برد در دسترس نیست یا دیگر به آن دسترسی ندارید.',
  'Check your entries. A field or board limit was exceeded.':
    'نوشته‌های خود را بررسی کنید. از حد یک خانه یا برد گذشته‌اید.',
  'Could not save your changes. Check your connection and try again.':
    'تغییرها ذخیره نشدند. اتصال خود را بررسی و دوباره تلاش کنید.',
  'added list “{0}”': 'فهرست «{0}» را اضافه کرد',
  'added “{0}”': '«{0}» را اضافه کرد',
  'updated list “{0}”': 'فهرست «{0}» را به‌روزرسانی کرد',
  'updated “{0}”': '«{0}» را به‌روزرسانی کرد',
  'moved “{0}” to “{1}”': '«{0}» را به «{1}» منتقل کرد',
  'commented on “{0}”': 'روی «{0}» نظر داد',
  'attached a link to “{0}”': 'پیوندی به «{0}» پیوست کرد',
  'removed an attachment from “{0}”': 'پیوستی را از «{0}» حذف کرد',
  'updated the board': 'برد را به‌روزرسانی کرد',
  'reordered lists': 'ترتیب فهرست‌ها را تغییر داد',

  'Board intelligence': 'هوش برد',
  'Board health': 'وضع برد',
  complete: 'انجام‌شده',
  overdue: 'دیرشده',
  blocked: 'در انتظار',
  unassigned: 'بدون مسئول',
  'Plan with AI': 'برنامه‌ریزی با هوش مصنوعی',
  'A clearer path to done': 'راهی روشن‌تر تا پایان کار',
  'YOUR NEXT MOVE': 'گام بعدی شما',
  'Turn a busy board into a clear plan.': 'برد شلوغ را به برنامه‌ای روشن تبدیل کنید.',
  'Start with a suggestion or tell Osmire what you want to accomplish.':
    'با یک پیشنهاد آغاز کنید یا بگویید می‌خواهید به چه برسید.',
  'Suggested planning prompts': 'پیشنهادهای برنامه‌ریزی',
  'Get an overview': 'نگاهی به همه',
  'Summarize progress and next steps': 'پیشرفت و گام‌های بعدی را خلاصه کن',
  'Unblock the work': 'باز کردن راه کار',
  'Find blockers and delivery risks': 'گره‌ها و خطرهای تحویل را پیدا کن',
  'Plan this week': 'برنامهٔ این هفته',
  'Suggest a realistic plan for this week': 'برنامه‌ای شدنی برای این هفته پیشنهاد بده',
  'Ask about this board': 'پرسش دربارهٔ این برد',
  'Describe what needs to happen…': 'بنویسید چه باید بشود…',
  'Clear prompt': 'پاک کردن متن',
  'Selected conversation excerpt': 'بخش انتخاب‌شده از گفتگو',
  'Extract concrete tasks from these selected messages. Avoid duplicates.':
    'کارهای مشخص را از این پیام‌های انتخاب‌شده بیرون بکش. از تکرار بپرهیز.',
  'Send board context to configured AI provider': 'فرستادن محتوای برد به سرویس هوش مصنوعی',
  'Send this board’s active cards, lists and member names to the configured AI provider. Selected chat excerpts are sanitized. Changes require review.':
    'کارت‌های فعال، فهرست‌ها و نام اعضای این برد به سرویس هوش مصنوعی فرستاده می‌شود. بخش‌های انتخاب‌شده از گفتگو پیش از آن پاک‌سازی می‌شوند. هر تغییر به بازبینی شما نیاز دارد.',
  'Enable AI in Settings to use board planning.':
    'برای برنامه‌ریزی برد، هوش مصنوعی را در تنظیمات روشن کنید.',
  'Allow AI for this conversation in Chat before extracting tasks.':
    'پیش از بیرون کشیدن کارها، هوش مصنوعی را برای این گفتگو مجاز کنید.',
  'Prepare plan': 'آماده کردن برنامه',
  'Preparing plan…': 'در حال آماده کردن برنامه…',
  'Could not prepare a plan. Check AI availability and refresh the board before retrying.':
    'برنامه آماده نشد. در دسترس بودن هوش مصنوعی را بررسی و پیش از تلاش دوباره برد را تازه کنید.',
  'Plan overview': 'نمای کلی برنامه',
  'Delivery risk': 'خطر در تحویل',
  'Open card': 'باز کردن کارت',
  'Proposed board changes': 'تغییرهای پیشنهادی برد',
  'Select all': 'انتخاب همه',
  'Deselect all': 'برداشتن انتخاب همه',
  'The board changed. Prepare a new plan before applying changes.':
    'برد تغییر کرده است. پیش از اعمال تغییرها برنامهٔ تازه‌ای آماده کنید.',
  'Apply selected changes': 'اعمال تغییرهای انتخاب‌شده',
  'AI suggestions can be mistaken. Review dates, owners and dependencies before applying.':
    'پیشنهادهای هوش مصنوعی ممکن است نادرست باشند. پیش از اعمال، تاریخ‌ها، مسئول‌ها و وابستگی‌ها را بازبینی کنید.',
  'Add card': 'افزودن کارت',
  Update: 'به‌روزرسانی',
  title: 'عنوان',
  description: 'توضیح',
  dueDate: 'مهلت',
  labels: 'برچسب‌ها',
  assignees: 'مسئول‌ها',
  checklist: 'فهرست کارها',
  dependencies: 'وابستگی‌ها',
  completed: 'انجام‌شده',

  'Plan in Board': 'برنامه‌ریزی در برد',
  'Select decrypted text messages first.': 'ابتدا پیام‌های متنی رمزگشایی‌شده را انتخاب کنید.',
  'Select fewer messages to prepare a focused plan.':
    'برای برنامه‌ای متمرکز پیام‌های کمتری انتخاب کنید.',
  'Turn conversation into a plan': 'تبدیل گفتگو به برنامه',
  'Only selected text is used. Review extracted tasks before sharing them with board members.':
    'تنها متن انتخاب‌شده به کار می‌رود. پیش از هم‌رسانی با اعضای برد، کارهای پیداشده را بازبینی کنید.',
  'Could not apply changes. Review the refreshed board and prepare a new plan.':
    'تغییرها اعمال نشدند. برد تازه‌شده را بازبینی و برنامهٔ تازه‌ای آماده کنید.',
  'Open the destination board to inspect this card.': 'برای دیدن این کارت، برد مقصد را باز کنید.',
  'Selected tasks saved to the board.': 'کارهای انتخاب‌شده در برد ذخیره شدند.',
};
