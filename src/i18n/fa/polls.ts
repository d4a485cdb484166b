/** Polls. */
export default {
  'Create a poll': 'ساختن نظرسنجی',
  'Turn a question into a decision together.': 'با هم از یک پرسش به تصمیم برسید.',
  'One clear question': 'یک پرسش روشن',
  'Each person chooses one answer and can change it until you close voting.':
    'هر کس یک پاسخ را انتخاب می‌کند و تا وقتی رأی‌گیری را نبسته‌اید می‌تواند آن را عوض کند.',
  Question: 'پرسش',
  'What should we decide?': 'دربارهٔ چه چیزی تصمیم بگیریم؟',
  Choices: 'گزینه‌ها',
  'Choice {0}': 'گزینهٔ {0}',
  'Add an option': 'گزینه‌ای بنویسید',
  'Remove choice {0}': 'حذف گزینهٔ {0}',
  'Add another choice': 'افزودن گزینه',
  'Question and choices stay inside the encrypted message.':
    'پرسش و گزینه‌ها درون پیام رمزگذاری‌شده می‌مانند.',
  'Send poll': 'ارسال نظرسنجی',
  'The poll was not sent. Check this chat’s encryption and try again.':
    'نظرسنجی ارسال نشد. رمزگذاری این گفتگو را بررسی و دوباره تلاش کنید.',
  'Could not create this poll.': 'نظرسنجی ساخته نشد.',

  'Poll: {0}': 'نظرسنجی: {0}',
  'Live poll': 'نظرسنجی باز',
  'Poll closed': 'نظرسنجی بسته شد',
  '{0} votes': '{0} رأی',
  'Choose one option. You can change your vote.':
    'یک گزینه را انتخاب کنید. می‌توانید رأی خود را عوض کنید.',
  'Your vote is counted': 'رأی شما شمرده شد',
  'Remove vote': 'پس گرفتن رأی',
  'Close voting': 'بستن رأی‌گیری',
  'This poll is unavailable in this conversation.': 'این نظرسنجی در این گفتگو در دسترس نیست.',
  'This poll was changed after it was sent. Its votes were for other words, so they are not shown.':
    'این نظرسنجی پس از ارسال تغییر کرده است. رأی‌ها برای متن دیگری بوده‌اند و نمایش داده نمی‌شوند.',
  'Could not update your vote': 'رأی شما ثبت نشد',
};
