/*
 * Builds the sample lessons while the module loads and collects them in one map by lesson id.
 * Texts and questions pass through the step helpers, which put HTML next to the Markdown, and then
 * through `createLesson`, which numbers the parts and fills in the fields that a lesson leaves
 * out. After the maps, parts are numbered in the order in which they are written, so a new step
 * shifts the ids of all that follows in its lesson. Other lessons keep theirs, because each counts
 * from its own id times 1000.
 */
import type { Le } from '../../App/storage/records.ts';
import {
  choiceQuestion,
  conferenceStep,
  createLesson,
  openQuestion,
  picture,
  sound,
  textStep,
  video,
} from './lessonBuilder.ts';
import { manyLessons } from './manyLessons.ts';

/**
 * Has two maps, which get the ids 70001 and 70002 before any point is numbered. That is how the
 * pin of the greenhouse, with `linkedMapIndex: 1`, can refer to 70002 although that map is built
 * later. A pin that opens a map still has three phases, but they are without steps, and no default
 * question is added. Part ids must stay below 71000, where those of a lesson 71 would begin.
 */
export const GARDEN_LESSON_ID = 70;
/**
 * Shows how a multiple-choice question uses up ids. The map is 31001, the point 'Up' 31002, its
 * first phase 31003 with step 31004, and its second phase 31005. The question about evaporation
 * then takes 31006 for the step, 31007 for the `MCQ` and 31008 to 31010 for the choices. With two
 * correct choices, it gets `Type` 2. The lesson names no `TimeRequired`, so it lasts the default
 * 45 minutes.
 */
export const WATER_LESSON_ID = 31;
/**
 * Sets `TimeRequiredSelected` in addition to `TimeRequired`, as no other lesson written here does;
 * the default is false. Its questions show both types of choice: one correct planet for the
 * hottest gives `Type` 1, two planets with moons give `Type` 2.
 */
export const SPACE_LESSON_ID = 44;
/**
 * Its text tries out more Markdown than the others: a list, a table with a picture in a cell, and
 * inline HTML. The blank line after the table is needed, or the closing question would become
 * another row. In the choices, the "+" is removed before the conversion, because Markdown would
 * otherwise turn '+ 1/2' into a list item.
 */
export const FRACTIONS_LESSON_ID = 52;
/**
 * The second learning step of 'The dance' is a link to a video conference. Such a step has a
 * `Title` and `SessionLinks`, but neither `Content` nor `ContentMarkdown`, so code that goes
 * through the steps of a phase meets one without text here. It is numbered like its neighbours and
 * has `StepNo` 2.
 */
export const BEES_LESSON_ID = 57;
/**
 * The first of four lessons that are made from one row each, with a single map and a single point.
 * Its ids are therefore short to follow: map 60001, point 60002, then three phases 60003, 60005
 * and 60007, each followed by its one step. The last step, 60008, is the default question, as the
 * rows give no `reflect`.
 */
export const BRIDGES_LESSON_ID = 60;
/**
 * With 120 minutes, the longest of the lessons written here. Its row sets the subject, level and
 * time; other fields, such as the syllabus 'N/A', come from the defaults of `createLesson`.
 */
export const MUSEUM_LESSON_ID = 61;
/**
 * The task of its row is used twice, as the plain `Summary` and as the start of the Markdown text.
 * Markdown signs in a task would thus be converted in the step, but show up as they are in the
 * summary.
 */
export const RHYTHM_LESSON_ID = 62;
/**
 * The image path of its row serves three times: as the cover, as the map, and in the text. The
 * first two keep the bare path, while `picture` puts the placeholder for the base URL in front, so
 * the row must hold the path without any base.
 */
export const SEED_LESSON_ID = 63;
/**
 * A lesson with `HasSiteMap: false`. It still passes one map with one point, because
 * `createLesson` accepts steps only as part of a point; without them the lesson would have no
 * content. The position [0, 0] merely satisfies the type. The first question also replaces the
 * default 5 points with 10 and adds a `Guide`.
 */
export const LETTER_LESSON_ID = 64;
/**
 * The smallest lesson that brings its own last question instead of the default one. `openQuestion`
 * creates it with `Type` 1, and `createPoint` changes this to 3 and lets its `StepNo` be 0,
 * whereas the steps of the other phases count from 1.
 */
export const RAIN_LESSON_ID = 65;
/**
 * A lesson without a single question. It leaves out `act` and has to say `reflect: 'none'`, since
 * leaving out `reflect` as well would add the default question. The second and third phase still
 * exist, with empty `Steps`, so a point has three phases here, too.
 */
export const CLOUDS_LESSON_ID = 66;

/**
 * The seven pins of the garden's first map are placed as fractions of this image, the gate for
 * example at 0.468 of the width and 0.9 of the height. The same picture in another size needs no
 * change, but a different picture needs new positions.
 */
const gardenMap = 'le/garden-map.png';

/**
 * The order here is not that of the ids: 64 stands before 57, and the four short lessons come
 * last. For those, `as const` keeps each row a tuple, so that `id` is typed as a number and
 * `cover` as a string; in a plain array, each value could be either. The question at the old beech
 * sets `Type: 3` itself, so this type also occurs in a second phase, not just in the last one.
 */
const handWrittenLessons = [
  createLesson(
    GARDEN_LESSON_ID,
    {
      Name: 'The Botanic Garden',
      Summary: 'A walk from the gate to the old beech, with your eyes, ears and nose.',
      Subject: 'Science',
      Syllabus: 'IB PYP',
      TimeRequired: 90,
      CoverImagePath: 'le/leaf.png',
      ResourcesNeeded: 'A pencil, your phone and a rain jacket',
      Address: 'West Gate, Garden Street 1',
      MacroConcept: 'Systems',
      MicroConcept: 'Adaptation',
      InquiryStatement: 'How a plant looks tells us where it lives.',
    },
    [
      {
        image: gardenMap,
        points: [
          {
            name: 'The gate',
            position: [0.468, 0.9],
            learn: [
              textStep(
                'Welcome! Today you are a **plant detective**. Every leaf here has a reason for its shape.\n\nStop before you go in. What can you smell?',
              ),
              textStep(
                `Close your eyes and listen for half a minute.\n\n${sound('le/birdsong.mp3')}`,
              ),
            ],
            act: [
              openQuestion(
                'Write down **three things** you notice before you see a single plant.',
                'For example: wet earth, a bird, cool air from under the trees.',
              ),
            ],
            reflect: openQuestion(
              'Which of your senses told you the most?',
              'There is no wrong answer.',
            ),
          },
          { name: 'The greenhouse', position: [0.186, 0.685], linkedMapIndex: 1 },
          {
            name: 'The shade bed',
            position: [0.674, 0.715],
            learn: [
              textStep(
                `Plants make their own food from **light, water and air**. Leaves work like small solar panels: the wider they are, the more sunlight they catch.\n\n${picture('le/leaf.png')}`,
              ),
            ],
            act: [
              openQuestion(
                'Find a plant that grows in the shade. Which parts help it to catch the light?',
                'Wide, thin, dark green leaves that do not cover each other.',
                { Guide: 'Look from above: can you see every leaf?', Maxpoints: 10 },
              ),
            ],
            reflect: openQuestion(
              'Where at home would this plant be happy?',
              'Away from the window.',
            ),
          },
          {
            name: 'The pond',
            position: [0.38, 0.52],
            learn: [
              textStep(
                `A water lily breathes through the top of its leaves, for the bottom lies in the water.\n\n${video('le/pond.mp4', 'le/pond.png')}`,
              ),
            ],
            act: [
              choiceQuestion('Why do the leaves of a water lily float?', [
                'They are very light',
                '+ They are full of air',
                'The frogs hold them up',
              ]),
              choiceQuestion('What lives in a pond? Choose all that fit.', [
                '+ Dragonfly larvae',
                'Earthworms',
                '+ Water snails',
                '+ Newts',
              ]),
              openQuestion(
                'Draw or photograph one animal that you found here.',
                'Any animal of the pond.',
              ),
            ],
            reflect: openQuestion(
              'What would happen if the pond dried out?',
              'Many animals would lose their nursery.',
            ),
          },
          {
            name: 'The herb bed',
            position: [0.407, 0.37],
            learn: [
              textStep(
                'Rub a leaf between your fingers, then smell them. Oils in the leaf keep insects away.',
              ),
            ],
            act: [
              choiceQuestion('Which herb smells of lemon?', ['+ Balm', 'Sage', 'Chives'], 30),
              openQuestion(
                'Which herb do you know from your kitchen? What is it used for?',
                'Basil on a pizza, for example.',
              ),
            ],
          },
          {
            name: 'The lookout',
            position: [0.762, 0.258],
            learn: [textStep('From here you see the whole garden. Count the kinds of green.')],
            act: [openQuestion('How many kinds of green did you count?', 'More than ten.')],
          },
          {
            name: 'The old beech',
            position: [0.448, 0.14],
            learn: [textStep('This tree is 180 years old. Put your hand on its bark.')],
            act: [
              openQuestion(
                'Nobody may cut this tree, although it stands in the way of a new path. Is that right?',
                'Give a reason for both sides.',
                { Type: 3 },
              ),
            ],
            reflect: openQuestion('What will you tell at home about today?', ''),
          },
        ],
      },
      {
        image: 'le/greenhouse-map.png',
        points: [
          {
            name: 'Bananas',
            position: [0.75, 0.23],
            learn: [textStep('A banana plant is no tree: its stem is made of rolled leaves.')],
            act: [
              choiceQuestion(
                'Which of these plants grows the fastest in one day when it is warm?',
                ['Sunflower', '+ Bamboo', 'Oak'],
              ),
            ],
          },
          {
            name: 'Cacti',
            position: [0.78, 0.51],
            learn: [textStep('Spines give shade. Thousands of them keep a cactus cool.')],
            act: [
              choiceQuestion(
                'A cactus lives where it hardly ever rains. Where does it keep its water?',
                ['Deep in the sand', 'In its flowers', 'In its spines', '+ In its thick stem'],
                60,
              ),
            ],
          },
          {
            name: 'Orchids',
            position: [0.13, 0.81],
            learn: [textStep('Many orchids grow high up on trees and drink from the air.')],
            act: [
              openQuestion(
                'Why do some flowers look like insects?',
                'They want to be visited by one.',
              ),
            ],
          },
        ],
      },
    ],
  ),

  createLesson(
    WATER_LESSON_ID,
    {
      Name: 'The Water Cycle',
      Summary: 'Follow one drop from the sea to the clouds and back.',
      Subject: 'Science',
      Syllabus: 'IB PYP',
      CoverImagePath: 'le/water.png',
    },
    [
      {
        image: 'le/water.png',
        points: [
          {
            name: 'Up',
            position: [0.3, 0.75],
            learn: [
              textStep(
                'The sun warms the sea. Some of the water turns to **vapour** and rises: it evaporates.',
              ),
            ],
            act: [
              choiceQuestion('What makes water evaporate faster?', [
                '+ Warmth',
                'Darkness',
                '+ Wind',
              ]),
              openQuestion(
                'Where at home can you see water evaporate?',
                'Above a pot, on the washing line.',
              ),
            ],
          },
          {
            name: 'Down',
            position: [0.35, 0.3],
            learn: [textStep('High up it is cold. The vapour turns into tiny drops: a **cloud**.')],
            act: [
              openQuestion(
                'Tell the journey of your drop in five sentences.',
                'Sea, vapour, cloud, rain, river.',
              ),
            ],
          },
        ],
      },
    ],
  ),

  createLesson(
    SPACE_LESSON_ID,
    {
      Name: 'Journey Through the Solar System',
      Summary: 'A test flight past eight planets. You have 30 minutes of fuel.',
      Subject: 'Science',
      TimeRequired: 30,
      TimeRequiredSelected: true,
      CoverImagePath: 'le/space.png',
    },
    [
      {
        image: 'le/space.png',
        points: [
          {
            name: 'Inner planets',
            position: [0.25, 0.76],
            learn: [textStep('Mercury, Venus, Earth and Mars are made of rock.')],
            act: [
              choiceQuestion('Which planet is the hottest?', ['Mercury', '+ Venus', 'Mars']),
              choiceQuestion('Which planets have moons?', ['Venus', '+ Earth', '+ Mars']),
            ],
          },
          {
            name: 'Giants',
            position: [0.53, 0.48],
            learn: [textStep('Jupiter, Saturn, Uranus and Neptune are giants of gas and ice.')],
            act: [
              choiceQuestion('What are the rings of Saturn made of?', [
                'Gas',
                '+ Ice and stones',
                'Light',
              ]),
            ],
          },
        ],
      },
    ],
  ),

  createLesson(
    FRACTIONS_LESSON_ID,
    {
      Name: 'Fractions in the Kitchen',
      Summary: 'Half a cake, a quarter of a pizza: who gets more?',
      Subject: 'Mathematics',
      TimeRequired: 30,
      CoverImagePath: 'le/maths.png',
    },
    [
      {
        image: 'le/maths.png',
        points: [
          {
            name: 'Sharing',
            position: [0.54, 0.4],
            learn: [
              textStep(
                `Cut a pizza into **4** equal parts. Each part is 1/4.\n\n- 2/4 is a half\n- 4/4 is the whole pizza\n\n| Cuts | Parts |\n|---|---|\n| 1 | 2 |\n| 2 | 4 ${picture('le/maths.png')} |\n| n | 2<sup>n</sup> |\n\nCan you cut it into 3 parts, too?`,
              ),
            ],
            act: [
              choiceQuestion('Which is more?', ['1/4', '+ 1/2', '1/8']),
              openQuestion('Add 1/4 and 1/8. Show how you got there.', '1/4 is 2/8, so it is 3/8.'),
            ],
          },
        ],
      },
    ],
  ),

  createLesson(
    LETTER_LESSON_ID,
    {
      Name: 'A Letter to the Future',
      Summary: 'Somebody opens your letter in fifty years. What must they know?',
      Subject: 'English',
      TimeRequired: 45,
      HasSiteMap: false,
      CoverImagePath: 'le/leaf.png',
    },
    [
      {
        image: '',
        points: [
          {
            name: 'Your letter',
            position: [0, 0],
            learn: [
              textStep(
                'A letter has a **place and a date**, a greeting, and a name at its end.\n\nWhoever reads yours has never seen your street.',
              ),
            ],
            act: [
              openQuestion(
                'Write the first page of your letter.',
                'Dear reader, as I write this it is raining, and our street smells of bread.',
                { Guide: 'What do you hear right now?', Maxpoints: 10 },
              ),
              choiceQuestion('Where does the date stand?', ['+ At the top', 'At the end']),
            ],
            reflect: openQuestion(
              'What would you ask the reader?',
              'Whatever you would like to know.',
            ),
          },
        ],
      },
    ],
  ),

  createLesson(
    BEES_LESSON_ID,
    {
      Name: 'Why Bees Matter',
      Summary: 'One third of your lunch was made with the help of insects.',
      Subject: 'Science',
      SchoolLevel: 'Grade 4',
      Syllabus: 'IB PYP',
      TimeRequired: 40,
      CoverImagePath: 'le/bees.png',
    },
    [
      {
        image: 'le/bees.png',
        points: [
          {
            name: 'The hive',
            position: [0.3, 0.3],
            learn: [textStep(`A summer bee lives for six weeks.\n\n${picture('le/bees.png')}`)],
            act: [
              openQuestion(
                'What would be missing from your breakfast without bees?',
                'Jam, almonds, honey.',
              ),
            ],
          },
          {
            name: 'The dance',
            position: [0.68, 0.5],
            learn: [
              textStep('A bee dances to tell the others where the flowers are.'),
              conferenceStep('Meet a beekeeper', 'https://meet.example/join'),
            ],
            act: [
              choiceQuestion('What does the dance tell?', [
                '+ Direction',
                '+ Distance',
                'The weather',
              ]),
            ],
          },
        ],
      },
    ],
  ),

  createLesson(
    RAIN_LESSON_ID,
    {
      Name: 'The Sound of Rain',
      Summary: 'Listen to the same rain in three places.',
      Subject: 'Music',
      TimeRequired: 15,
      CoverImagePath: 'le/music.png',
    },
    [
      {
        image: 'le/music.png',
        points: [
          {
            name: 'Listening',
            position: [0.5, 0.5],
            learn: [textStep('Rain has no sound of its own. What you hear is what it falls on.')],
            act: [
              openQuestion('Where did the rain sound loudest?', 'On the roof of the bicycle shed.'),
            ],
            reflect: openQuestion(
              'Which of the sounds would you like to play?',
              'There is no wrong answer.',
            ),
          },
        ],
      },
    ],
  ),

  createLesson(
    CLOUDS_LESSON_ID,
    {
      Name: 'Clouds and Their Names',
      Summary: 'Ten clouds to look up at. There is nothing to answer.',
      Subject: 'Science',
      TimeRequired: 10,
      CoverImagePath: 'le/water.png',
    },
    [
      {
        image: 'le/water.png',
        points: [
          {
            name: 'Look up',
            position: [0.5, 0.3],
            learn: [
              textStep('**Cumulus** means a heap. These are the clouds that children draw.'),
              textStep(
                '**Cirrus** means a curl of hair. It is made of ice, as high as planes fly.',
              ),
            ],
            reflect: 'none',
          },
        ],
      },
    ],
  ),

  ...(
    [
      [
        BRIDGES_LESSON_ID,
        'Bridges of the World',
        'Design',
        'Grade 6',
        50,
        'le/bridge.png',
        'Build a bridge of paper that carries a cup.',
      ],
      [
        MUSEUM_LESSON_ID,
        'A Day at the Museum',
        'History',
        'Grade 5',
        120,
        'le/museum.png',
        'Choose one object and find out whose it was.',
      ],
      [
        RHYTHM_LESSON_ID,
        'Rhythm and Beat',
        'Music',
        'Grade 4',
        25,
        'le/music.png',
        'Clap the rhythm of your name.',
      ],
      [
        SEED_LESSON_ID,
        'From Seed to Tree',
        'Science',
        'Grade 3',
        35,
        'le/plant.png',
        'Put a bean on wet paper and wait.',
      ],
    ] as const
  ).map(([id, Name, Subject, SchoolLevel, TimeRequired, cover, task]) =>
    createLesson(
      id,
      { Name, Summary: task, Subject, SchoolLevel, TimeRequired, CoverImagePath: cover },
      [
        {
          image: cover,
          points: [
            {
              name: Name,
              position: [0.5, 0.5],
              learn: [textStep(`${task}\n\n${picture(cover)}`)],
              act: [openQuestion('What did you find out?', 'Write at least three sentences.')],
            },
          ],
        },
      ],
    ),
  ),
];

/**
 * A `Map` keeps the order of insertion, so going through it yields the lessons written here first.
 * If two lessons had the same id, the later one would replace the earlier and take over its place
 * in the order; an id used by `manyLessons` would thus hide the lesson above. `createLesson` sets
 * `Id` on each lesson, and the fallback 0 satisfies the type, in which it is optional. The map is
 * built once, so all importers share the same lesson objects, and a change to one is visible to
 * the others.
 */
export const lessons = new Map<number, Le>(
  [...handWrittenLessons, ...manyLessons()].map((each) => [each.Id ?? 0, each]),
);
