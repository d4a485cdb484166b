/** Encryption of groups: who belongs to them, and why a key does not reach somebody. */
export default {
  'Group state payload is malformed': 'ساختار فهرست اعضای گروه درست نیست',
  'A group must begin at epoch 1': 'تاریخچهٔ اعضای این گروه از ابتدا آغاز نمی‌شود',
  'A genesis state must not chain': 'نخستین فهرست اعضای گروه نباید به فهرست دیگری وابسته باشد',
  'The group creator is not an admin of it': 'سازندهٔ گروه مدیر آن نیست',
  'This membership record belongs to another conversation':
    'این فهرست اعضا به گفتگوی دیگری تعلق دارد',
  'The group membership history has a gap': 'بخشی از تاریخچهٔ اعضای گروه جا افتاده است',
  'The group membership history does not follow on':
    'تاریخچهٔ اعضای گروه با آنچه پیش‌تر دیده شده نمی‌خواند',
  'This membership change was not authorised by a group admin':
    'هیچ‌یک از مدیران گروه این تغییر در فهرست اعضا را تأیید نکرده است',
  'The group membership record is not correctly signed': 'امضای فهرست اعضای گروه معتبر نیست',
  'A membership change was signed by an account with no known identity':
    'تغییری در فهرست اعضا را حسابی امضا کرده که هویتش شناخته‌شده نیست',
  'The group has no membership record': 'این گروه فهرست اعضای امضاشده ندارد',
  'This group has no verified membership history.': 'تاریخچهٔ اعضای این گروه تأیید نشده است.',
  'Group membership could not be checked. Try again when connected.':
    'فهرست اعضای گروه بررسی نشد. پس از اتصال دوباره تلاش کنید.',
  'The group membership record could not be verified': 'فهرست اعضای گروه تأیید نشد',
  'A group admin’s security code changed. Confirm their new security code above, then send again.':
    'کد امنیتی یکی از مدیران گروه تغییر کرده است. کد جدید را در بالا تأیید کنید و پیام را دوباره بفرستید.',
  'Anybody can join this group now, and reads what is written from then on. Send again if that is meant to be.':
    'اکنون هر کسی می‌تواند به این گروه بپیوندد و پیام‌های بعدی را بخواند. اگر همین را می‌خواهید، دوباره بفرستید.',

  'Not everybody in this group is approved': 'همهٔ اعضای این گروه تأیید نشده‌اند',
  'The server lists {0} member(s) whom no admin has approved. They cannot read your messages. An admin can add them again or remove them.':
    'در فهرست سرور {0} عضو هست که هیچ مدیری تأییدشان نکرده است. آن‌ها نمی‌توانند پیام‌های شما را بخوانند. مدیر گروه می‌تواند دوباره اضافه‌شان یا حذفشان کند.',
  '{0} member(s) have not finished setting up encryption':
    '{0} عضو هنوز راه‌اندازی رمزگذاری را تمام نکرده‌اند',
  '{0} member(s) changed their security code. Confirm the new code above — then this group can keep going.':
    'کد امنیتی {0} عضو تغییر کرده است. کد جدید را در بالا تأیید کنید تا گفتگوی گروه ادامه یابد.',
  'Nobody else in this group could receive the new encryption key yet. Try again in a moment.':
    'کلید جدید رمزگذاری هنوز به هیچ‌کس دیگری در این گروه نرسیده است. کمی بعد دوباره تلاش کنید.',
} as Record<string, string>;
