import { dateInDays } from './library.ts';
import {
  AMIRA_ID,
  CLARA_ID,
  DANIEL_ID,
  guidFor,
  JONAS_ID,
  LENA_ID,
  MATEO_ID,
  NOAH_ID,
} from './people.ts';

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
    members: [CLARA_ID, JONAS_ID, LENA_ID, MATEO_ID, DANIEL_ID],
    hoursAgo: 1,
    messages: [
      [
        AMIRA_ID,
        'Welcome to the Garden Club! Here we say who waters, who digs and who brings cake.',
      ],
      [MATEO_ID, 'I bring cake. My brother digs.'],
      [DANIEL_ID, 'Who has the list for the seeds?'],
      [AMIRA_ID, 'It hangs in the science room, beside the skeleton.'],
      [LENA_ID, 'The skeleton now holds the list. He looks proud.'],
      [JONAS_ID, 'Two bags of compost are in the shed.'],
      [CLARA_ID, 'Thank you, Jonas! Send me the receipt and the school pays.'],
      [MATEO_ID, 'First radishes are up!!'],
      [DANIEL_ID, 'Those are dandelions.'],
      [MATEO_ID, 'Oh.'],
      [AMIRA_ID, 'Dandelions are fine neighbours. Leave two for the bees.'],
      [LENA_ID, 'A hedgehog lives under the pallets. Please do not move them.'],
      [JONAS_ID, 'I have put up a sign for him.'],
      [DANIEL_ID, 'Can hedgehogs read?'],
      [JONAS_ID, 'The sign is for Emil.'],
      [CLARA_ID, 'The photographer of the newspaper comes on Thursday at ten.'],
      [AMIRA_ID, 'Then we wear the green shirts.'],
      [MATEO_ID, 'Mine is at the bottom of the pond.'],
      [LENA_ID, 'Why?'],
      [MATEO_ID, 'Long story. There was a frog.'],
      [CLARA_ID, 'Is anyone free to water the beans on Saturday?'],
      [LENA_ID, 'I can do the morning. Where is the key for the shed?'],
      [JONAS_ID, 'With me. I will leave it at the front desk, just ask for the green one.'],
      [MATEO_ID, 'Look who is awake!', 'le/leaf.png'],
      [LENA_ID, 'It has grown so much since Monday.'],
    ],
  },
  {
    members: [DANIEL_ID],
    hoursAgo: 3,
    messages: [
      [MATEO_ID, 'Did you get 14 in question 7 too?'],
      [DANIEL_ID, 'I got 12, then I saw the centimetres. 14!'],
      [MATEO_ID, 'Football at four?'],
      [DANIEL_ID, 'Yes. Bring the good ball, not the egg.'],
    ],
  },
  {
    members: [AMIRA_ID],
    hoursAgo: 20,
    messages: [
      [JONAS_ID, 'Good evening! Emil talks of nothing but ferns. What have you done?'],
      [AMIRA_ID, 'He found one behind the gym that I had never seen there. He named it Gerald.'],
      [JONAS_ID, 'Gerald now has a drawing on our fridge. Thank you.'],
    ],
  },
  {
    name: 'Drivers for the city trip',
    members: [AMIRA_ID, CLARA_ID, NOAH_ID],
    hoursAgo: 50,
    messages: [
      [JONAS_ID, 'I have room for three and a wheelchair.'],
      [CLARA_ID, 'Wonderful, that makes eleven seats.'],
      [NOAH_ID, 'I follow on the bicycle and carry the sandwiches.'],
    ],
  },
  {
    members: [MATEO_ID],
    hoursAgo: 70,
    messages: [
      [AMIRA_ID, 'Your answer on the volcano was a joy to read. May I show it to the class?'],
      [MATEO_ID, 'Yes! But without the drawing of the teacher in it.'],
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
      { levelId: 4, name: '4', classes: [{ classId: 41, name: 'Badgers', members: [LENA_ID] }] },
      {
        levelId: 5,
        name: '5',
        classes: [
          { classId: 51, name: 'Foxes', members: [AMIRA_ID, MATEO_ID, DANIEL_ID] },
          { classId: 52, name: 'Owls', members: [NOAH_ID, NOAH_ID + 2] },
        ],
      },
    ],
  },
  {
    segmentId: 2,
    name: 'Secondary',
    levels: [
      {
        levelId: 7,
        name: '7',
        classes: [{ classId: 71, name: 'Science', members: [NOAH_ID + 1] }],
      },
    ],
  },
];
