/** Everybody in the sample world; the first one runs its server. */
export const people = {
  mina: { displayName: 'Mina', language: 'en' },
  sara: { displayName: 'سارا احمدی', language: 'fa' },
  omid: { displayName: 'Omid Karimi', language: 'en' },
  leila: { displayName: 'لیلا', language: 'fa' },
  reza: { displayName: 'Reza', language: 'en' },
} as const;

/**
 * Derived from the keys above, so a misspelt name in a scene, a vote or a group does not compile,
 * and a new person is added in one place. The key is also the username at sign-in, while
 * displayName is what the app shows, for example where the owner of a card is ticked.
 */
export type Name = keyof typeof people;

/**
 * The check with satisfies keeps the literal keys, which a plain type annotation would widen. That
 * is why a scene can say 'hike' or 'family' in its where, and nothing else as a single word. The
 * titles are repeated in pictures.make.ts, where the chats are found by them, so a change here
 * needs the same change there.
 */
export const groups = {
  hike: {
    title: 'Weekend hike',
    members: ['mina', 'omid', 'reza', 'sara', 'leila'],
    photo: 'ridge',
  },
  family: { title: 'شب یلدا', members: ['sara', 'leila', 'mina'], photo: 'dawn' },
} as const satisfies Record<string, { title: string; members: readonly Name[]; photo: string }>;

/** With whose it is, and in how many days it has to be done. */
export type Card = string | { title: string; who: Name; dueIn: number };

/**
 * The one object among the acts without a key of its own that is tested for: act takes an object
 * for a poll when none of the other keys is in it. A field named photo, voice, board or bot added
 * here would send every poll to the wrong handler.
 */
export interface Poll {
  ask: string;
  /**
   * Votes point into this list by position, so a choice put in front of the others shifts the
   * votes already written down.
   */
  choices: readonly string[];
  /**
   * Who votes, and for which position in choices, counted from zero. In the poll about setting
   * off, omid's 0 is "Thursday, 6:30" and the 1 of the four others is "Thursday, 9:00", so nine
   * o'clock wins by four to one and the line after it fits. The compiler does not compare the
   * number with the length of choices.
   */
  votes: readonly (readonly [Name, number])[];
}

/**
 * What makeBot needs to build and publish a bot. The board is chosen by its title from those that
 * exist, so a scene before this one has to make it: "Spring trip" is made four days ago, and the
 * bot that uses it three days ago.
 */
export interface BotPlan {
  /**
   * The picture of the bot looks for exactly this text, so both have to change together.
   */
  name: string;
  /**
   * Becomes the last part of the bot's address, so a tell act has to repeat it letter by letter,
   * without the @ that people write in their messages.
   */
  handle: string;
  /**
   * Typed into the builder as it stands. The answers in the tell acts follow the order of the
   * questions quoted in it: first the arrival, then the food.
   */
  idea: string;
  /** Where it puts its cards. */
  board: string;
}

/** What somebody does in a conversation; a text is simply sent. */
export type Act =
  | string
  | { photo: string; caption?: string }
  | { voice: number }
  | { react: string; to: string }
  | Poll
  | { board: string; lists: Readonly<Record<string, readonly Card[]>> }
  | { remindMeOf: string }
  /** In the room of the group; so many milliseconds are recorded. */
  | { meet: readonly Name[]; recorded: number }
  | { bot: BotPlan }
  | { tell: string; answers: readonly string[] };

/**
 * One stretch of a conversation on one day. Days are counted backwards, so a larger number is
 * earlier, and the dates move along with the day on which the world is made.
 */
export interface Scene {
  /** Before the day on which the world is made. */
  daysAgo: number;
  /**
   * Hours and minutes on a 24-hour clock, with two digits each, as in "08:10". It is a plain
   * string, so the compiler does not notice a wrong one.
   */
  time: string;
  /** A group, or the two who write to each other. */
  where: keyof typeof groups | readonly [Name, Name];
  /**
   * Who acts and what they do, in the order in which it happens. Reactions and reminders find
   * their message by some of its words, so that message has to come earlier: "Nine it is" is
   * written before two people laugh at it. If the wording of a message changes, the words that
   * point to it have to change too.
   */
  acts: readonly (readonly [Name, Act])[];
  /** Who has not looked at it since. */
  unreadBy?: readonly Name[];
}

/**
 * Runs from the oldest scene to the newest, and by time within a day; keep it so, because later
 * scenes build on earlier ones. The bot needs the "Spring trip" board, and answering the bot needs
 * the bot. Acting opens the conversation, so nobody named in unreadBy acts in that scene or in a
 * later one of the same conversation. The README pictures also rely on this data: they look for
 * the recording in "Weekend hike", the "Spring trip" board and the "Cabin kitchen" bot.
 */
export const scenes: readonly Scene[] = [
  {
    daysAgo: 16,
    time: '17:20',
    where: ['mina', 'sara'],
    acts: [
      ['mina', 'سارا جان، بالاخره اینجا پیدات کردم!'],
      ['sara', 'سلام مینا! چه خوب شد 🌱'],
      ['sara', 'اینجا راحت‌تر می‌شود حرف زد. کسی هم گوش نمی‌دهد.'],
      ['mina', 'دقیقاً. آخر هفته‌ی بعد با بچه‌ها می‌رویم کوه. می‌آیی؟'],
      ['sara', 'اگر قول بدهی که راه سخت نباشد'],
    ],
  },
  {
    daysAgo: 15,
    time: '08:10',
    where: ['mina', 'omid'],
    acts: [
      ['omid', 'Morning! Did you see the forecast for next week?'],
      ['mina', 'Dry and cold. I like it.'],
      ['omid', 'Then let us take the upper trail. I walked it last autumn:'],
      ['omid', { photo: 'ridge', caption: 'The ridge at six in the morning' }],
      ['mina', { react: '😍', to: 'The ridge at six' }],
      ['mina', 'I am in. I will make a group so that everybody hears the same.'],
    ],
  },
  {
    daysAgo: 15,
    time: '18:00',
    where: 'hike',
    acts: [
      ['mina', 'Hello all! Here we plan the weekend in the mountains.'],
      ['reza', 'Finally. My boots have been waiting since summer.'],
      ['leila', 'من هم هستم! چای با من ☕'],
      ['omid', 'Two ways up: along the lake, or over the ridge. Both take five hours.'],
      [
        'mina',
        {
          ask: 'When do we set off?',
          choices: ['Thursday, 6:30', 'Thursday, 9:00', 'Friday, 6:30'],
          votes: [
            ['omid', 0],
            ['reza', 1],
            ['sara', 1],
            ['leila', 1],
            ['mina', 1],
          ],
        },
      ],
      ['omid', 'Nine it is. You all sleep too much.'],
      ['leila', { react: '😂', to: 'Nine it is' }],
      ['reza', { react: '😂', to: 'Nine it is' }],
    ],
  },
  {
    daysAgo: 13,
    time: '16:40',
    where: ['sara', 'leila'],
    acts: [
      ['leila', 'دستور آش مادرت را داری؟'],
      ['sara', 'بله! رشته، لوبیا، نخود، سبزی. کشک را آخر بریز.'],
      ['leila', 'نعناداغ یادم نرود'],
      ['sara', 'آن که مهم‌ترین بخش است 😄'],
    ],
  },
  {
    daysAgo: 12,
    time: '12:15',
    where: 'hike',
    acts: [
      [
        'omid',
        {
          board: 'Packing list',
          lists: {
            'To do': ['Two thermoses', 'Head torches', 'نان و پنیر'],
            'In progress': ['Borrow the big tent'],
            Done: ['Train tickets', 'Map of the upper trail'],
          },
        },
      ],
      ['omid', 'Everything we need is on the board. Take a card and make it yours.'],
      ['sara', 'نان و پنیر با من'],
      ['reza', 'I know somebody with a tent for six.'],
    ],
  },
  {
    daysAgo: 10,
    time: '19:30',
    where: 'family',
    acts: [
      ['sara', 'امسال یلدا خانه‌ی ما. انار و هندوانه گرفته‌ام.'],
      ['leila', 'من آجیل و حافظ می‌آورم'],
      ['mina', 'من هم کیک هویج. ساعت هشت خوب است؟'],
      ['sara', 'عالی. زودتر هم بیایید، کمک لازم دارم 😅'],
      ['leila', { react: '❤️', to: 'عالی. زودتر' }],
    ],
  },
  {
    daysAgo: 9,
    time: '09:05',
    where: 'family',
    acts: [
      ['leila', { photo: 'tea', caption: 'آخرین چای دیشب' }],
      ['mina', 'چه شبی بود. فال حافظ هنوز در سرم است.'],
      ['sara', 'سال بعد هم همین‌جا!'],
    ],
  },
  {
    daysAgo: 8,
    time: '07:40',
    where: 'hike',
    acts: [
      ['omid', 'Good morning from the platform. Who else is here?'],
      ['omid', { photo: 'train', caption: 'Ours is the red one' }],
      ['reza', 'Two minutes away!'],
      ['sara', 'من و لیلا در واگن سه هستیم'],
    ],
  },
  {
    daysAgo: 7,
    time: '18:20',
    where: 'hike',
    acts: [
      ['mina', { photo: 'lake', caption: 'From up there you see the lake' }],
      ['leila', { react: '❤️', to: 'From up there' }],
      ['omid', { react: '🔥', to: 'From up there' }],
      ['sara', { react: '❤️', to: 'From up there' }],
      ['reza', { photo: 'camp', caption: 'And this is where nobody slept' }],
      ['leila', 'بهترین آخر هفته‌ی سال بود. ممنون از همه 🙏'],
    ],
  },
  {
    daysAgo: 5,
    time: '14:10',
    where: ['mina', 'reza'],
    acts: [
      ['reza', 'You left your scarf in my bag. It looks good on me.'],
      ['mina', 'Keep it until spring, then I want it back!'],
      ['reza', 'Deal. Coffee on the way to the office tomorrow?'],
      ['mina', 'Yes. The place by the bridge.'],
      ['reza', { photo: 'bridge' }],
    ],
  },
  {
    daysAgo: 4,
    time: '18:30',
    where: 'hike',
    acts: [
      ['reza', 'Spring is far away, and I miss you all. Five minutes by voice?'],
      ['mina', { meet: ['omid', 'reza'], recorded: 3000 }],
      ['sara', 'من نرسیدم، ضبطش را گوش می‌دهم 🎧'],
      [
        'mina',
        {
          board: 'Spring trip',
          lists: {
            'To do': [
              { title: 'Reserve the cabin', who: 'mina', dueIn: 1 },
              { title: 'نقشه‌ی راه جنگل', who: 'sara', dueIn: 6 },
            ],
            'In progress': [{ title: 'Mend the big tent', who: 'reza', dueIn: 3 }],
            Done: ['Choose a weekend'],
          },
        },
      ],
      ['mina', 'Here is what we said, with names on it.'],
    ],
  },
  {
    daysAgo: 3,
    time: '12:20',
    where: 'hike',
    acts: [
      [
        'mina',
        {
          bot: {
            name: 'Cabin kitchen',
            handle: 'cabin_kitchen_bot',
            idea: 'Ask “When do you arrive?” and “What shall we cook for you?”, and put a card on my board.',
            board: 'Spring trip',
          },
        },
      ],
      ['mina', 'I made @cabin_kitchen_bot. Tell it what you would like to eat in spring.'],
      ['reza', { tell: 'cabin_kitchen_bot', answers: ['Friday evening', 'Lentil soup'] }],
      ['sara', { tell: 'cabin_kitchen_bot', answers: ['جمعه ظهر', 'آش رشته'] }],
      ['reza', 'It said thank you. It has better manners than Omid.'],
      ['omid', { react: '😂', to: 'It said thank you' }],
    ],
  },
  {
    daysAgo: 3,
    time: '20:00',
    where: ['mina', 'leila'],
    acts: [
      ['mina', 'Are you still learning that song?'],
      ['leila', 'Every evening. The neighbours know it by heart now.'],
      ['leila', { voice: 5200 }],
      ['mina', 'That is beautiful! Play it for all of us next time.'],
      ['leila', { react: '🥰', to: 'That is beautiful' }],
    ],
  },
  {
    daysAgo: 2,
    time: '11:30',
    where: ['sara', 'mina'],
    acts: [
      ['mina', 'برای سفر بهار فکری کرده‌ای؟'],
      ['sara', 'جنگل! هوا که گرم شد، دو روز بی‌تلفن.'],
      ['sara', { photo: 'forest', caption: 'اینجا را یادت هست؟' }],
      ['mina', 'مگر می‌شود یادم برود. فردا ساعت ۹ صبح یادم بنداز کلبه را رزرو کنم'],
      ['mina', { remindMeOf: 'کلبه را رزرو کنم' }],
      ['sara', { react: '👍', to: 'مگر می‌شود' }],
    ],
  },
  {
    daysAgo: 1,
    time: '12:30',
    where: ['omid', 'mina'],
    acts: [
      ['omid', 'Did the tickets for the spring trip arrive?'],
      ['mina', 'Just now. Two seats by the window, and the train leaves at seven.'],
      ['omid', 'Perfect. I bring coffee, you bring the map.'],
      ['mina', 'Remind me tomorrow at 6 pm to look for the map'],
      ['mina', { remindMeOf: 'look for the map' }],
      ['omid', { react: '😂', to: 'Remind me' }],
    ],
  },
  {
    daysAgo: 1,
    time: '17:45',
    where: 'hike',
    acts: [
      ['omid', 'The upper trail is open again'],
      ['reza', 'Same people, same tent?'],
      ['leila', 'من که چای را آماده کرده‌ام'],
    ],
    unreadBy: ['mina', 'sara'],
  },
  {
    daysAgo: 1,
    time: '19:10',
    where: ['sara', 'mina'],
    acts: [
      ['sara', 'کلبه جا دارد! همین حالا پرسیدم.'],
      ['sara', 'پس ایستگاه می‌بینمت 🌿'],
    ],
    unreadBy: ['mina'],
  },
  {
    daysAgo: 1,
    time: '20:15',
    where: ['leila', 'sara'],
    acts: [
      ['leila', 'آش امشب مثل مال مادرت شد'],
      ['leila', 'برایت کنار گذاشته‌ام'],
    ],
    unreadBy: ['sara'],
  },
];

/** Somebody has cared for it on each of these days before today. */
export const pet = { of: 'mina', name: 'Mah', days: 12 } as const;

/**
 * The compiler checks by against the people, but photo is any string. Photo names carry no folder
 * or ending: takePhoto turns "dawn" into photos/dawn.svg and throws if there is no such drawing.
 */
export const stories: readonly { by: Name; photo: string; caption: string }[] = [
  { by: 'omid', photo: 'dawn', caption: 'First light' },
  { by: 'leila', photo: 'tea', caption: 'چای تازه‌دم' },
  { by: 'mina', photo: 'lake', caption: 'Back to this place soon' },
];
