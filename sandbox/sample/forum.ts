/*
 * Turns short samples of topics into the flat lists of topics and posts that a forum keeps. The
 * samples are constants, and their posts state an age in days; `forum()` turns these ages into
 * dates and derives ids, authors and defaults. A post points to its topic by id, so both lists
 * must come from the same pass over the samples. Each call builds new lists, while reports and
 * suspensions start out empty.
 */
import { dateInDays } from './library.ts';
import {
  AMIRA_ID,
  CLARA_ID,
  DANIEL_ID,
  guidFor,
  JONAS_ID,
  LENA_ID,
  MATEO_ID,
  SCHOOL_ACCOUNT_ID,
} from './people.ts';

/**
 * `forum()` uses 'Topics' for a sample that names no kind. 'PrivateTopics' belongs together with
 * `invited`.
 */
export type TopicKind = 'Topics' | 'PrivateTopics' | 'Announcements';
export type StoredTopic = {
  /**
   * Made from the topic's name alone, so two samples need different names. Renaming a sample also
   * changes its id and those of its posts.
   */
  id: string;
  /** Id of the school's account. Each of these accounts has its own forum. */
  accountId: number;
  kind: TopicKind;
  name: string;
  /**
   * Taken from the first post, unless the sample sets it.
   */
  author: number;
  tags: string[];
  createDate: string;
  /**
   * Date of the last post in the sample. For the planting topic, whose posts are 2 to 0.4 days
   * old, `createDate` lies 2 days back and `editDate` 0.4 days.
   */
  editDate: string;
  startDate?: string;
  endDate?: string;
  views: number;
  topicImage?: string;
  /** Ids of the users who can see a private topic in addition to its author. */
  invited: number[];
};
export type StoredPost = {
  id: string;
  /**
   * The `id` of a `StoredTopic`. This is the one link between the two lists, as a topic does not
   * list its posts.
   */
  topic: string;
  author: number;
  postContent: string;
  dateCreated: string;
  dateEdited?: string;
  isDeleted?: boolean;
  /**
   * True for the first post of a sample and false for its replies.
   */
  isTopicStarter?: boolean;
  files: { id: string; filename: string; fileType: string }[];
};

/**
 * Whatever follows the text is a file path, so a post without files simply ends after its text.
 * `daysAgo` is positive and grows with age.
 */
type PostSample = [author: number, daysAgo: number, text: string, ...files: string[]];
/**
 * The tuple type demands at least one post, which is why `forum()` can read `samples[0]` without a
 * check. Leave `id` out of a sample: the posts would still get the computed id and lose their
 * topic.
 */
type TopicSample = Partial<StoredTopic> & { name: string; posts: [PostSample, ...PostSample[]] };

/**
 * Everything that is not .png, .jpg or .mp3 counts as a video, which is how 'le/pond.mp4' gets its
 * type. The test is case-sensitive, so a further kind of file needs a branch of its own.
 */
const fileTypeOf = (file: string) =>
  /\.(png|jpg)$/.test(file) ? 'image' : file.endsWith('.mp3') ? 'audio' : 'video';

/**
 * List the posts of a topic from oldest to newest, because the first opens the topic and the last
 * gives its `editDate`. `startDate` and `endDate` are computed when the module loads, but the
 * dates of posts at each call of `forum()`.
 */
const topicSamples: TopicSample[] = [
  {
    name: 'What to plant in June?',
    tags: ['garden', 'science', 'year 5'],
    views: 128,
    topicImage: 'le/plant.png',
    posts: [
      [
        AMIRA_ID,
        2,
        '<p>The raised beds behind the gym are ours from June. Have a look at the plan and tell us what you would like to grow. Sun until three in the afternoon, good soil, a tap close by.</p>',
        'le/garden-map.png',
        'le/birdsong.mp3',
      ],
      [
        MATEO_ID,
        1.9,
        'Pumpkins! They need a lot of room, but we could have them ready for the autumn party.',
      ],
      [AMIRA_ID, 1.8, 'Good idea. <b>Beans</b> can climb up between them, so we lose no space.'],
      [CLARA_ID, 1.2, 'Sunflowers along the fence, please.'],
      [
        DANIEL_ID,
        0.9,
        'My grandmother has mint to give away. Mint grows everywhere, even where it should not.',
      ],
      [JONAS_ID, 0.4, 'I can bring two bags of compost on Friday.'],
    ],
  },
  {
    name: 'Photos from the botanic garden',
    tags: ['trip', 'year 5'],
    views: 86,
    topicImage: 'le/pond.png',
    posts: [
      [
        JONAS_ID,
        2.5,
        'What a day! Here are the pond and the leaf that was larger than Emil. Add yours.',
        'le/pond.png',
        'le/leaf.png',
      ],
      [LENA_ID, 2.4, 'The frogs did not want to be filmed.', 'le/pond.mp4'],
      [MATEO_ID, 2.2, 'I got the bees!', 'le/bees.png'],
    ],
  },
  {
    name: 'Bus times for the city trip',
    kind: 'PrivateTopics',
    tags: ['trip'],
    views: 54,
    invited: [MATEO_ID, JONAS_ID, CLARA_ID, DANIEL_ID],
    posts: [
      [
        AMIRA_ID,
        4,
        '<p>We meet at <b>7:45</b> at the school gate. The bus leaves at eight, also without you.</p>',
      ],
      [JONAS_ID, 3.9, 'Is there room for a wheelchair?'],
      [AMIRA_ID, 3.8, 'Yes, two places. I have told the driver.'],
    ],
  },
  {
    name: 'Book swap on Friday',
    tags: ['books'],
    views: 41,
    posts: [
      [
        CLARA_ID,
        5,
        'Bring a book that you liked, take one that you do not know. Tables stand in the hall from two o’clock.',
      ],
      [DANIEL_ID, 4.5, 'Do comics count?'],
      [CLARA_ID, 4.4, 'Comics count twice.'],
    ],
  },
  {
    name: 'Why do bees dance?',
    tags: ['science'],
    views: 39,
    topicImage: 'le/bees.png',
    posts: [
      [
        LENA_ID,
        8,
        'In the lesson it says that they tell each other where the flowers are. But how do they tell how <i>far</i>?',
      ],
      [AMIRA_ID, 7.8, 'Count how long they waggle: about one second for a kilometre.'],
    ],
  },
  {
    name: 'Help with question 7',
    tags: ['maths'],
    views: 22,
    posts: [
      [DANIEL_ID, 9, 'I get 12, the book says 14. Does anybody else?'],
      [MATEO_ID, 8.9, 'Look at the units: the first length is in centimetres.'],
    ],
  },
  {
    name: 'Summer party: the programme',
    kind: 'Announcements',
    views: 210,
    startDate: dateInDays(12),
    endDate: dateInDays(12.3),
    posts: [
      [
        CLARA_ID,
        1,
        '<p>Games from two, music from five, pumpkin soup all day. Families are welcome.</p>',
      ],
    ],
  },
  {
    name: 'The library is closed on Monday',
    kind: 'Announcements',
    views: 97,
    posts: [
      [
        CLARA_ID,
        6,
        'The shelves get wheels. Books that are due on Monday may come back on Tuesday.',
      ],
    ],
  },
  {
    name: 'Seeds for the balcony',
    accountId: 30,
    tags: ['garden'],
    views: 5,
    posts: [[MATEO_ID, 3, 'I have too many radish seeds. Who wants some?']],
  },
];

/** Further topics, so that the list of topics has a second page, which tests can load. */
const diaryTopics = Array.from(
  { length: 24 },
  (_, weeks): TopicSample => ({
    name: `Garden diary, week ${24 - weeks}`,
    tags: ['garden', 'diary'],
    views: 10 + ((weeks * 7) % 30),
    posts: [
      [
        [AMIRA_ID, MATEO_ID, DANIEL_ID][weeks % 3] ?? AMIRA_ID,
        12 + weeks * 7,
        ['Rain all week. The snails are happy.', 'First green tips!', 'We watered, and watered.'][
          weeks % 3
        ] ?? '',
      ],
    ],
  }),
);

export function forum() {
  const topics: StoredTopic[] = [];
  const posts: StoredPost[] = [];
  // Taking `posts` out here keeps the samples out of the stored topic, into which the rest of the
  // fields is spread below.
  for (const { posts: samples, ...topic } of [...topicSamples, ...diaryTopics]) {
    const id = guidFor(`topic ${topic.name}`);
    samples.forEach(([author, daysAgo, postContent, ...files], index) =>
      posts.push({
        id: guidFor(`${topic.name} ${index}`),
        topic: id,
        author,
        postContent,
        dateCreated: dateInDays(-daysAgo),
        isTopicStarter: index === 0,
        files: files.map((filename) => ({
          id: guidFor(filename),
          filename,
          fileType: fileTypeOf(filename),
        })),
      }),
    );
    // The defaults must stand before `...topic`, so that a sample's own values win: the balcony
    // topic replaces `accountId` with 30, and announcements without tags keep the empty list.
    topics.push({
      id,
      accountId: SCHOOL_ACCOUNT_ID,
      kind: 'Topics',
      author: samples[0][0],
      tags: [],
      createDate: dateInDays(-samples[0][1]),
      editDate: dateInDays(-(samples.at(-1) ?? samples[0])[1]),
      views: 0,
      invited: [],
      ...topic,
    });
  }
  return {
    topics,
    posts,
    reports: Array<Record<string, unknown>>(),
    /** End time of each user's last suspension, by user id. Users who were never suspended have no entry. */
    suspensions: {} as Record<number, string>,
  };
}
