/*
 * Provides the planner's sample data: plans with events, a weekly timetable and an assessment.
 * Short tuples are expanded into full records: `createPlanSamples` places events on days relative
 * to today, and `plans` then assigns ids, roles and hubs. The timetable is instead computed for
 * whichever month is asked for. Calculations with dates use UTC throughout, so the time zone of
 * the machine has no influence.
 */
import type { Assessment, Plan, PlanItem, TimeTableItem } from '../../App/storage/records.ts';
import { GARDEN_LESSON_ID, lessons, WATER_LESSON_ID } from './lessons.ts';
import { LEARNER, MAPLE_HUB_ID } from './library.ts';
import { type PlaceId, placeOf } from './map.ts';
import { AMIRA_ID, guidFor, SCHOOL_ACCOUNT_ID } from './people.ts';

/**
 * `role` is the key of the role that has the plan, in the same form as `UserGroup.ExtId`.
 */
export type PlanRecord = Plan & { Id: number; role: string; PlanItems: PlanItem[] };

const DAY = 86_400_000;
/**
 * Rounding down to whole days since 1970 gives midnight in UTC. At day 20000.6, an offset of -1
 * gives floor(19999.6), the start of day 19999. `days` has to be a whole number to be a plain
 * shift.
 */
const midnightIn = (days: number) => new Date(Math.floor(Date.now() / DAY + days) * DAY);
/**
 * Expects a moment without milliseconds. The replacement matches only ".000Z", so any other
 * fraction would leave the "Z" ending in place.
 */
const formatDate = (moment: Date) => moment.toISOString().replace('.000Z', '+00:00');

/**
 * The gap in the pattern skips the value 4, so that `PLANE` is 5. Removing it would shift the
 * types after it.
 */
const [ACTIVITY, LESSON, LODGING, , PLANE, FOOD, OTHER, TRANSPORT] = [1, 2, 3, 4, 5, 6, 7, 8];
const [NONE, CHECK_IN, DEPARTURE, PICK_UP] = [0, 3, 5, 7];

/** Returns a date in the services' format. The services store local times as if these were UTC. */
const dateAt = (start: Date, time: string) =>
  formatDate(new Date(start.getTime() + Date.parse(`1970-01-01T${time}Z`)));

/**
 * `time` and `end` need two digits for the hour, as "09:10": `dateAt` parses them as a time on 1
 * January 1970, which gives the milliseconds since midnight (33,000,000 for this example).
 */
type EventSample = [
  time: string,
  kind: number | undefined,
  action: number | undefined,
  title: string,
  place: PlaceId,
  description: string,
  more?: { end?: string; le?: number },
];

/**
 * Expands samples into plan items of one day; an end time falls on the same day as the start.
 * Without `end`, `EndDate` is null, and without `le`, the lesson fields are left out altogether.
 * `Id` and `PlanId` are added later by `plans`.
 */
const eventsOn = (start: Date, items: EventSample[]): PlanItem[] =>
  items.map(([Time, PlanItemTypeId, PItemAction, Title, place, Description, more = {}]) => ({
    PlanItemTypeId,
    PItemAction,
    Title,
    Name: placeOf(place)?.description,
    GeoID: place,
    Latitude: placeOf(place)?.lat,
    Longitude: placeOf(place)?.lng,
    Description,
    Notes: '',
    StartDate: dateAt(start, Time),
    EndDate: more.end ? dateAt(start, more.end) : null,
    Time,
    ...(more.le ? { LeId: more.le, SessionId: 0 } : {}),
  }));

type PlanSample = {
  name: string;
  firstDay: Date;
  lastDay: Date;
  /**
   * May be empty. The `&&` in `plans` then keeps the empty string instead of producing an empty
   * paragraph.
   */
  introduction: string;
  /**
   * Links the plan to the Maple hub and also gives Mateo a copy of it.
   */
  isHubPlan?: boolean;
  items: PlanItem[];
};

/** The dates are relative to today, so that the planner always has past, current and future plans. */
function createPlanSamples(): PlanSample[] {
  // `map` also passes the index to `midnightIn`, which ignores it. A second parameter there would
  // receive that index.
  const [past, yesterday, today, tomorrow, firstTripDay, secondTripDay] = [-20, -1, 0, 1, 7, 8].map(
    midnightIn,
  );
  // Narrows the types: elements taken from an array may count as undefined. Date objects are
  // truthy, so the six dates pass this check.
  if (!past || !yesterday || !today || !tomorrow || !firstTripDay || !secondTripDay) return [];
  return [
    {
      name: 'Two Days in the City',
      firstDay: firstTripDay,
      lastDay: secondTripDay,
      introduction: 'Bring a pencil, your phone and a rain jacket.',
      items: [
        ...eventsOn(firstTripDay, [
          [
            '09:10',
            TRANSPORT,
            PICK_UP,
            'Train to the city',
            'station',
            'Meet at the station clock.',
          ],
          ['12:30', FOOD, NONE, 'Soup at the market', 'market', '', { end: '13:15' }],
          [
            '14:00',
            ACTIVITY,
            NONE,
            'Boat trip on the canal',
            'canal',
            'Life jackets are on board.',
            { end: '15:30' },
          ],
          ['18:00', LODGING, CHECK_IN, 'Hostel by the park', 'hostel', 'Rooms 4 to 9'],
        ]),
        ...eventsOn(secondTripDay, [
          ['07:30', FOOD, NONE, 'Breakfast at the hostel', 'hostel', '', { end: '08:15' }],
          ['08:30', TRANSPORT, PICK_UP, 'Tram to the garden', 'hostel', 'Line 3'],
          [
            '09:00',
            LESSON,
            NONE,
            'The Botanic Garden',
            'garden',
            'Meet at the fountain. Bring a pencil, your phone and a rain jacket.',
            { end: '11:30', le: GARDEN_LESSON_ID },
          ],
          ['12:00', FOOD, NONE, 'Picnic by the pond', 'pond', '', { end: '13:00' }],
        ]),
      ],
    },
    {
      name: 'Project Week: Our Water',
      firstDay: yesterday,
      lastDay: tomorrow,
      isHubPlan: true,
      introduction: 'Three days around the pond, from the first sample to the exhibition.',
      items: [
        ...eventsOn(yesterday, [
          [
            '09:00',
            ACTIVITY,
            NONE,
            'Samples from the pond',
            'pond',
            'Boots and nets are in the shed.',
            { end: '11:00' },
          ],
        ]),
        ...eventsOn(today, [
          [
            '09:00',
            LESSON,
            NONE,
            'Where Water Goes',
            'school',
            'In pairs, one phone each.',
            { end: '10:30', le: WATER_LESSON_ID },
          ],
          ['12:00', FOOD, NONE, 'Lunch in the meadow', 'pond', '', { end: '12:45' }],
          [
            '13:30',
            OTHER,
            NONE,
            'Posters for the exhibition',
            'school',
            'Paper and paint are in Room 5.',
            { end: '15:00' },
          ],
        ]),
        ...eventsOn(tomorrow, [
          ['10:00', ACTIVITY, NONE, 'Exhibition for the parents', 'school', '', { end: '12:00' }],
        ]),
      ],
    },
    {
      name: 'Teachers\u2019 Exchange',
      firstDay: past,
      lastDay: past,
      introduction: '',
      items: eventsOn(past, [
        ['07:45', PLANE, DEPARTURE, 'Flight to Bristol', 'airport', 'Two bags each.'],
      ]),
    },
  ];
}

/**
 * These have to hash exactly the same text as `createRole` in people.ts, or the plans belong to no
 * role.
 */
const AMIRA_ROLE_KEY = guidFor(`amira ${SCHOOL_ACCOUNT_ID} Educator`);
const MATEO_ROLE_KEY = guidFor(`mateo ${SCHOOL_ACCOUNT_ID} Learner`);

/**
 * Amira gets all samples with ids 1 to 3, and Mateo gets the hub plan again with id 4.
 * `SharedParentId` 2 in his copy is the id of the same sample in Amira's list, so the order of the
 * samples matters. The fixed 4 has to change when a sample is added, and it suits a single hub
 * plan.
 */
export function plans(): PlanRecord[] {
  let item = 0;
  const toPlan = (sample: PlanSample, role: string, Id: number): PlanRecord => ({
    Id,
    ExtId: guidFor(`plan ${Id}`),
    role,
    Name: sample.name,
    Description: '',
    StartDate: formatDate(sample.firstDay),
    EndDate: formatDate(sample.lastDay),
    UserId: AMIRA_ID,
    ImagePath: Id === 1 ? 'plan/city.png' : undefined,
    Introduction: sample.introduction && `<p>${sample.introduction}</p>`,
    Introduction_MarkDown: sample.introduction,
    // Id of the plan's hub, or 0. If a plan belongs to a hub, the planner also shows the hub's assessment.
    SessionId: sample.isHubPlan ? MAPLE_HUB_ID : 0,
    SessionUserType: role === MATEO_ROLE_KEY ? LEARNER : 1,
    SharedParentId: role === MATEO_ROLE_KEY ? 2 : 0,
    PlanItems: sample.items.map((each) => {
      // The counter runs on across plans, so item ids are unique in the whole result: the trip has
      // 1 to 8, the project week 9 to 13, the flight 14, and Mateo's copy of the project week 15
      // to 19.
      item += 1;
      return { ...each, Id: item, PlanId: Id };
    }),
  });
  // Created once for both roles, so that the two copies of the hub plan have identical dates.
  const all = createPlanSamples();
  return [
    ...all.map((sample, index) => toPlan(sample, AMIRA_ROLE_KEY, index + 1)),
    ...all.filter(({ isHubPlan }) => isHubPlan).map((sample) => toPlan(sample, MATEO_ROLE_KEY, 4)),
  ];
}

const CLASS_ITEM_TYPE = 99;
/**
 * Weekdays are numbered as in `getUTCDay`, from 1 for Monday to 5 for Friday. The last value is a
 * lesson id, or 0 for a class without a lesson. Classes of one day are listed in order of time,
 * and the result keeps this order.
 */
const weeklyClasses: [
  weekday: number,
  from: string,
  to: string,
  subject: string,
  room: string,
  le: number,
][] = [
  [1, '08:30', '10:00', 'Science', 'Greenhouse', GARDEN_LESSON_ID],
  [1, '10:30', '12:00', 'Mathematics', 'Room 5', 52],
  [2, '08:30', '10:00', 'Languages', 'Library', 61],
  [2, '10:30', '11:30', 'Sports', 'Hall', 0],
  [3, '08:30', '10:00', 'Science', 'Room 5', WATER_LESSON_ID],
  [3, '13:00', '14:30', 'Music', 'Hall', 0],
  [4, '08:30', '09:30', 'Reading', 'Library', 0],
  [4, '10:30', '12:00', 'Mathematics', 'Room 5', 52],
  [5, '08:30', '10:00', 'Design', 'Workshop', 60],
  [5, '10:30', '11:15', 'Class council', 'Room 5', 0],
];

/** Returns the timetable of a whole month. `anyDay` is any day of that month, as "2026-03-01". */
export function classesInMonth(anyDay: string): TimeTableItem[] {
  // Only the year and the month are used; the day is ignored.
  const [year = 0, monthNumber = 1] = anyDay.split('-').map(Number);
  // Day 0 is the last day of the month before. `Date.UTC` counts months from 0, so the unchanged
  // number means the following month: (2026, 3, 0) is 31 March, which gives 31. December works as
  // well, because month 12 rolls over into the next year.
  const days = new Date(Date.UTC(year, monthNumber, 0)).getUTCDate();
  // Walks through the days and adds the classes of each weekday; weekends add nothing. An id is
  // the day's number since 1970 times 10 plus the position within the day: Monday 2 March 2026 is
  // day 20514, so its classes get 205140 and 205141. Ids stay unique with up to 10 classes a day.
  return Array.from(
    { length: days },
    (_, index) => new Date(Date.UTC(year, monthNumber - 1, index + 1)),
  ).flatMap((date) =>
    weeklyClasses
      .filter(([weekday]) => weekday === date.getUTCDay())
      .map(([, StartTime, EndTime, Subject, Room, LeId], index) => ({
        Id: (date.getTime() / DAY) * 10 + index,
        PlanItemTypeId: CLASS_ITEM_TYPE,
        StartDate: formatDate(date),
        StartTime,
        EndTime,
        Subject,
        Room,
        HubName: 'Year 5 Maple',
        SubGroupName: '',
        LeId,
        LeName: lessons.get(LeId)?.Name,
        SessionId:
          LeId === GARDEN_LESSON_ID || LeId === WATER_LESSON_ID || LeId === 52 ? MAPLE_HUB_ID : 0,
      })),
  );
}

/**
 * A single shared object, unlike the results of `plans`, so a change to it is seen by all who
 * import it. Its id 1 is the one in the `assessments` of the Maple hub. The tasks get ids from 1
 * to 3 by position, with the HTML and the Markdown fields made from the same text.
 */
export const assessment: Assessment = {
  AssessmentId: 1,
  Id: 1,
  Title: 'My garden year',
  SessionId: MAPLE_HUB_ID,
  SessionUserType: LEARNER,
  AssessmentTasks: [
    ['Which plant would you take home, and why?', 'A reason that fits the place at home.'],
    ['Plan a bed for a shady corner. A drawing is welcome.', 'Ferns, hostas, woodruff.'],
    ['Record a minute of garden and tell what can be heard.', 'Bees, a rake, the tram.'],
  ].map(([question = '', answer = ''], index) => ({
    Id: index + 1,
    AssessmentId: 1,
    Description: `<p>${question}</p>`,
    DescriptionMarkdown: question,
    Answer: `<p>${answer}</p>`,
    AnswerMarkdown: answer,
  })),
};
