/*
 * Checks which stretches of a text the name finder takes for names. One finder is built from a
 * fixed address book and serves every row, as a search does not change its index. Each text passes
 * through `hidden`, and the whole sentence is compared, so a word hidden too much fails a row just
 * like a name that was missed.
 */
import { expect, test } from 'vitest';
import { createNameFinder } from './knownNames';

/**
 * Entries overlap: "Will Hunter" is a person and a title, and "Sara Berg" consists of parts of two
 * people. Neither becomes a phrase, so the rows expect # # for them. The single letter "x" is too
 * short for a part or a phrase.
 */
const findNames = createNameFinder({
  people: [
    'Tom Berg',
    'سارا احمدی',
    'ali',
    'May',
    'Will Hunter',
    'Vincent van Dyck',
    'Maria del Carmen Ruiz',
    'Jean-Luc Picard',
    "Pat O'Neill",
    'Sam from the gym 2',
    'Sara 🌸',
    'امید رضایی',
    'آرزو',
    'علی‌رضا کریمی',
    'مهدي كاظمي',
    '王小明',
    'Zoë García',
    'آرش',
    'محمد جواد تهرانی',
    'امیرحسین',
    'بهنام',
    'Karl Dentist',
    'نادر مکانیک',
    'سحر زمانی',
    'x',
  ],
  titles: [
    'Blue Pearl',
    'خانه دوست',
    'Summer',
    'ada_b',
    'Room ۵',
    'Q&A (team)',
    'tom',
    'Sara Berg',
    'Will Hunter',
    'The Gym',
  ],
  rooms: ['Dinner', 'شام', 'Lena’s wedding', 'Tom'],
});

/** The text with a # for each name. */
function hidden(text: string): string {
  // From the last name to the first, so that earlier offsets stay valid: in "Ali and ALI, x" the
  // second name starts at 8, and replacing the first one before it would move it to 6.
  return findNames(text).reduceRight(
    (left, { start, end }) => `${left.slice(0, start)}#${left.slice(end)}`,
    text,
  );
}

// One # is one finding, not one person: «محمدجواد» is cut into two parts of the same owner and
// gives ##, while «امیر حسین» matches as a phrase and gives a single #.
test.for([
  ['What did Tom and سارا decide?', 'What did # and # decide?'],
  ['TOM BERG, tom’s and Mrs. Berg', '# #, #’s and Mrs. #'],
  ['Bergen, tomorrow, the quality of Mali', 'Bergen, tomorrow, the quality of Mali'],
  ['Ali and ALI, x', '# and #, x'],
  ['the blue pearl, a pearl in blue water', 'the #, a pearl in blue water'],
  ['Not before May; it may rain', 'Not before #; it may rain'],
  ['Will will hunt, will Hunter?', '# will hunt, # #?'],
  ['Will you ask Will? May I? May, I am late', 'Will you ask #? May I? #, I am late'],
  ['We rent a van from the office del sol', 'We rent a van from the office del sol'],
  ['vincent van dyck and maria del carmen', '# # # and # # #'],
  ['jean luc, Jean-Luc and o’neill', '# #, #-# and o’#'],
  ['Sam from the gym, from the left', '# # #, from the left'],
  ['Sara 🌸 and sara', '# 🌸 and #'],
  ['For the q&a team, or for a team', 'For the #, or for a team'],
  ['Last summer, or Summer', 'Last summer, or #'],
  ['Is ada_b in room 5?', 'Is # in #?'],
  ['Sara Berg and Will Hunter at the gym', '# # and # # at #'],
  ['امید دارم بیایی', 'امید دارم بیایی'],
  ['با امید رضایی و رضایی', 'با # # و #'],
  ['آرزو دارم', 'آرزو دارم'],
  ['احمدي گفت. امید هست', '# گفت. امید هست'],
  ['علیرضا، علی‌رضا، علی رضا', '#، #، #'],
  ['سارا‌جان، احمدی‌ها، سارایی', '#‌جان، #‌ها، سارایی'],
  ['مهدی کاظمی در خانه دوست‌هاست', '# # در #‌هاست'],
  ['王小明', '#'],
  ['Zoe, garcia and GARCÍA', '#, # and #'],
  ['محمدجواد، محمد‌جواد و امیر حسین', '##، #‌# و #'],
  ['به نام خدا، بهنام و ساراجان', 'به نام خدا، # و #جان'],
  ['آرزو جان، آرزو دارم', '# جان، آرزو دارم'],
  ['ارش و آرش، ارزو دارم', '# و #، ارزو دارم'],
  ['Is Dinner for tom? Have dinner after lena’s wedding', 'Is # for #? Have dinner after #'],
  ['Ask karl dentist or another dentist', 'Ask # # or another dentist'],
  ['زمانی که سحر زمانی و سحر آمدند', 'زمانی که # # و # آمدند'],
  ['شام با نادر مکانیک، ماشین پیش مکانیک است', 'شام با # #، ماشین پیش مکانیک است'],
] as const)('of “%s” AI reads “%s”', ([text, expected]) => {
  expect(hidden(text)).toBe(expected);
});
