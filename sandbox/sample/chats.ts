import { dateInDays } from './library.ts';
import { AMIRA, CLARA, DANIEL, guidFor, JONAS, LENA, MATEO, NOAH } from './people.ts';

export type StoredMessage = {
  id: string;
  author: number;
  postContent: string;
  /** Set by the sender's device. A message with the same author and date is a resend, and is not added again. */
  dateCreated: string;
  isDeleted?: boolean;
  files: { id: string; filename: string; fileType: string }[];
};
export type StoredChat = {
  id: string;
  /** Only groups have a name. */
  name?: string;
  topicImage?: string;
  admin: number;
  members: number[];
  messages: StoredMessage[];
  /** By user id: the date of the last message that this member has read. */
  readUntil: Record<number, string>;
  blocks: { blockerId: string; blockedId: string }[];
};

type MessageSample = [author: number, text: string, picture?: string];
type ChatSample = {
  name?: string;
  topicImage?: string;
  members: number[];
  /** Age of the last message in hours. The messages are 7 minutes apart. */
  hoursAgo: number;
  messages: [MessageSample, ...MessageSample[]];
};

const chatSamples: ChatSample[] = [
  {
    name: 'Garden Club',
    topicImage: 'le/pond.png',
    members: [CLARA, JONAS, LENA, MATEO, DANIEL],
    hoursAgo: 1,
    messages: [
      [AMIRA, 'Welcome to the Garden Club! Here we say who waters, who digs and who brings cake.'],
      [MATEO, 'I bring cake. My brother digs.'],
      [DANIEL, 'Who has the list for the seeds?'],
      [AMIRA, 'It hangs in the science room, beside the skeleton.'],
      [LENA, 'The skeleton now holds the list. He looks proud.'],
      [JONAS, 'Two bags of compost are in the shed.'],
      [CLARA, 'Thank you, Jonas! Send me the receipt and the school pays.'],
      [MATEO, 'First radishes are up!!'],
      [DANIEL, 'Those are dandelions.'],
      [MATEO, 'Oh.'],
      [AMIRA, 'Dandelions are fine neighbours. Leave two for the bees.'],
      [LENA, 'A hedgehog lives under the pallets. Please do not move them.'],
      [JONAS, 'I have put up a sign for him.'],
      [DANIEL, 'Can hedgehogs read?'],
      [JONAS, 'The sign is for Emil.'],
      [CLARA, 'The photographer of the newspaper comes on Thursday at ten.'],
      [AMIRA, 'Then we wear the green shirts.'],
      [MATEO, 'Mine is at the bottom of the pond.'],
      [LENA, 'Why?'],
      [MATEO, 'Long story. There was a frog.'],
      [CLARA, 'Is anyone free to water the beans on Saturday?'],
      [LENA, 'I can do the morning. Where is the key for the shed?'],
      [JONAS, 'With me. I will leave it at the front desk, just ask for the green one.'],
      [MATEO, 'Look who is awake!', 'le/leaf.png'],
      [LENA, 'It has grown so much since Monday.'],
    ],
  },
  {
    members: [DANIEL],
    hoursAgo: 3,
    messages: [
      [MATEO, 'Did you get 14 in question 7 too?'],
      [DANIEL, 'I got 12, then I saw the centimetres. 14!'],
      [MATEO, 'Football at four?'],
      [DANIEL, 'Yes. Bring the good ball, not the egg.'],
    ],
  },
  {
    members: [AMIRA],
    hoursAgo: 20,
    messages: [
      [JONAS, 'Good evening! Emil talks of nothing but ferns. What have you done?'],
      [AMIRA, 'He found one behind the gym that I had never seen there. He named it Gerald.'],
      [JONAS, 'Gerald now has a drawing on our fridge. Thank you.'],
    ],
  },
  {
    name: 'Drivers for the city trip',
    members: [AMIRA, CLARA, NOAH],
    hoursAgo: 50,
    messages: [
      [JONAS, 'I have room for three and a wheelchair.'],
      [CLARA, 'Wonderful, that makes eleven seats.'],
      [NOAH, 'I follow on the bicycle and carry the sandwiches.'],
    ],
  },
  {
    members: [MATEO],
    hoursAgo: 70,
    messages: [
      [AMIRA, 'Your answer on the volcano was a joy to read. May I show it to the class?'],
      [MATEO, 'Yes! But without the drawing of the teacher in it.'],
    ],
  },
];

const HOUR_IN_DAYS = 1 / 24;
const MESSAGE_GAP_HOURS = 7 / 60;

export const chats = (): StoredChat[] =>
  chatSamples.map(({ messages: samples, hoursAgo, ...chat }, chatIndex) => {
    const admin = samples[0][0];
    const messages = samples.map(([author, postContent, filename], index) => ({
      id: guidFor(`message ${chatIndex} ${index}`),
      author,
      postContent,
      dateCreated: dateInDays(
        -(hoursAgo + (samples.length - 1 - index) * MESSAGE_GAP_HOURS) * HOUR_IN_DAYS,
      ),
      files: filename ? [{ id: guidFor(filename), filename, fileType: 'image' }] : [],
    }));
    // Each author has read the messages up to their own last one. Later messages are unread.
    const readUntil = Object.fromEntries(
      messages.map((message) => [message.author, message.dateCreated]),
    );
    return { id: guidFor(`chat ${chatIndex}`), admin, messages, readUntil, blocks: [], ...chat };
  });

/** The school's segments, levels and classes. In the chats, users can be filtered by them. */
export const schoolTree = [
  {
    segmentId: 1,
    name: 'Primary',
    levels: [
      { levelId: 4, name: '4', classes: [{ classId: 41, name: 'Badgers', members: [LENA] }] },
      {
        levelId: 5,
        name: '5',
        classes: [
          { classId: 51, name: 'Foxes', members: [AMIRA, MATEO, DANIEL] },
          { classId: 52, name: 'Owls', members: [NOAH, NOAH + 2] },
        ],
      },
    ],
  },
  {
    segmentId: 2,
    name: 'Secondary',
    levels: [
      { levelId: 7, name: '7', classes: [{ classId: 71, name: 'Science', members: [NOAH + 1] }] },
    ],
  },
];
