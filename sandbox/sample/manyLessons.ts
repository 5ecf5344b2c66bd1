/*
 * Generates a large set of lessons by combining short lists of words, with no randomness. The
 * position of a lesson in the list decides its id, subject, topic, title, grade and duration, and
 * `createLesson` receives these together with one picture that has a single point. Each call
 * therefore passes the same values in the same order.
 */
import type { Le } from '../../App/storage/records.ts';
import { createLesson, openQuestion, textStep } from './lessonBuilder.ts';

/**
 * `ownLessons` in library.ts counts up from this id to fill Clara's library, so the two constants
 * describe one range, 1000 to 1249. Ids of other lessons have to stay outside of it.
 */
export const FIRST_LESSON_ID = 1000;
export const LESSON_COUNT = 250;

const topicsBySubject: [subject: string, cover: string, topics: string[]][] = [
  ['Science', 'water', ['Clouds', 'Rivers', 'Magnets', 'Light', 'Sound', 'Volcanoes', 'Ice']],
  ['Science', 'plant', ['Mosses', 'Roots', 'Seeds', 'Mushrooms', 'Compost', 'Ferns', 'Moths']],
  ['Mathematics', 'maths', ['Angles', 'Patterns', 'Money', 'Maps', 'Mirrors', 'Chance', 'Scales']],
  ['History', 'museum', ['Castles', 'Letters', 'Ships', 'Bread', 'Clocks', 'Roads', 'Markets']],
  ['Music', 'music', ['Drums', 'Echoes', 'Choirs', 'Strings', 'Whistles', 'Film music', 'Silence']],
  ['Design', 'bridge', ['Towers', 'Chairs', 'Kites', 'Bags', 'Signs', 'Boxes', 'Tents']],
];
const titleBeginnings = [
  'First Look at',
  'The Story of',
  'Experiments with',
  'Questions about',
  'A Week of',
  'Drawing',
];

/** Returns the lessons in the library of the administrator Clara: enough for several pages of the list. */
export const manyLessons = (): Le[] =>
  Array.from({ length: LESSON_COUNT }, (_, index) => {
    const [subject, cover, topics] = topicsBySubject[index % topicsBySubject.length] ?? [
      'Science',
      'water',
      [],
    ];
    // The subject changes with each lesson, the topic after 6 lessons and the title's beginning
    // after 42. Index 100 is in row 4 (Music) and round 16: 16 % 7 = 2 gives "Choirs" and floor(16
    // / 7) = 2 gives "Experiments with". There are 6 * 7 * 6 = 252 combinations, so no title
    // repeats among the 250 lessons.
    const round = Math.floor(index / topicsBySubject.length);
    const topic = topics[round % topics.length] ?? '';
    const Name = `${titleBeginnings[Math.floor(round / topics.length) % titleBeginnings.length]} ${topic}`;
    return createLesson(
      FIRST_LESSON_ID + index,
      {
        Name,
        Summary: `Find out something about ${topic.toLowerCase()} that you did not know.`,
        Subject: subject,
        SchoolLevel: `Grade ${3 + (index % 5)}`,
        TimeRequired: 20 + 5 * (index % 9),
        CoverImagePath: `le/${cover}.png`,
      },
      [
        {
          image: `le/${cover}.png`,
          points: [
            {
              name: topic,
              position: [0.5, 0.5],
              learn: [
                textStep(
                  `Talk to your neighbour: what do you know about **${topic.toLowerCase()}**?`,
                ),
              ],
              act: [
                openQuestion('Write down one question that you would like to have answered.', ''),
              ],
            },
          ],
        },
      ],
    );
  });
