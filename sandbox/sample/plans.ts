import type { Assessment, Plan, PlanItem, TimeTableItem } from '../../App/storage/records.ts';
import { GARDEN, lessons, WATER } from './lessons.ts';
import { LEARNER, MAPLE } from './library.ts';
import { AMIRA, guid, SCHOOL } from './people.ts';

export type PlanRecord = Plan & { Id: number; role: string; PlanItems: PlanItem[] };

const DAY = 86_400_000;
const midnight = (days: number) => new Date(Math.floor(Date.now() / DAY + days) * DAY);
const text = (moment: Date) => moment.toISOString().replace('.000Z', '+00:00');

const PLAN = 1;
const [ACTIVITY, LESSON, LODGING, , , FOOD, , TRANSPORT] = [1, 2, 3, 4, 5, 6, 7, 8];

/** Times of day are written as if they were UTC. */
const at = (start: Date, time: string) =>
  text(new Date(start.getTime() + Date.parse(`1970-01-01T${time}Z`)));

const day = (
  start: Date,
  items: [Time: string, Kind: number | undefined, Name: string, Notes: string, LeId?: number][],
) =>
  items.map(([Time, PlanItemTypeId, Name, Notes, LeId]) => ({
    PlanItemTypeId,
    Name,
    Title: Name,
    Description: Name,
    Notes,
    PItemAction: 0,
    StartDate: at(start, Time),
    EndDate: null,
    Time,
    PlanId: PLAN,
    ...(LeId ? { LeId, SessionId: 0 } : {}),
  }));

export const plans = (): PlanRecord[] => {
  const [first, second] = [midnight(7), midnight(8)];
  return [
    {
      Id: PLAN,
      ExtId: guid('plan 1'),
      role: guid(`amira ${SCHOOL} Educator`),
      Name: 'Two Days in the City',
      Description: '',
      StartDate: text(first),
      EndDate: text(second),
      UserId: AMIRA,
      ImagePath: 'plan/city.png',
      Introduction: '<p>Bring a pencil, your phone and a rain jacket.</p>',
      Introduction_MarkDown: 'Bring a pencil, your phone and a rain jacket.',
      SessionId: 0,
      SessionUserType: 1,
      SharedParentId: 0,
      PlanItems: [
        ...day(first, [
          ['09:10', TRANSPORT, 'Train to the city', 'Meet at the station clock.'],
          ['12:30', FOOD, 'Soup at the market', ''],
          ['14:00', ACTIVITY, 'Boat trip on the canal', 'Life jackets are on board.'],
          ['18:00', LODGING, 'Hostel by the park', 'Rooms 4 to 9'],
        ]),
        ...day(second, [
          ['08:00', FOOD, 'Breakfast at the hostel', ''],
          ['09:30', TRANSPORT, 'Tram to the garden', 'Line 3'],
          ['10:00', LESSON, 'The Botanic Garden', 'Meet at the fountain.', GARDEN],
          ['12:30', FOOD, 'Picnic by the pond', ''],
        ]),
      ].map((item, number) => ({ ...item, Id: number + 1 })),
    },
  ];
};

const CLASS = 99;
const week: [
  weekday: number,
  from: string,
  to: string,
  subject: string,
  room: string,
  le: number,
][] = [
  [1, '08:30', '10:00', 'Science', 'Greenhouse', GARDEN],
  [1, '10:30', '12:00', 'Mathematics', 'Room 5', 52],
  [2, '08:30', '10:00', 'Languages', 'Library', 61],
  [3, '08:30', '10:00', 'Science', 'Room 5', WATER],
  [3, '13:00', '14:30', 'Music', 'Hall', 62],
  [4, '10:30', '12:00', 'Mathematics', 'Room 5', 52],
  [5, '08:30', '10:00', 'Design', 'Workshop', 60],
];

/** The classes of Year 5 Maple in the month of a day. They are the same every week. */
export function classesIn(month: string): TimeTableItem[] {
  const [year = 0, number = 1] = month.split('-').map(Number);
  const days = new Date(Date.UTC(year, number, 0)).getUTCDate();
  return Array.from(
    { length: days },
    (_, at) => new Date(Date.UTC(year, number - 1, at + 1)),
  ).flatMap((date) =>
    week
      .filter(([weekday]) => weekday === date.getUTCDay())
      .map(([, StartTime, EndTime, Subject, Room, LeId], at) => ({
        Id: (date.getTime() / DAY) * 10 + at,
        PlanItemTypeId: CLASS,
        StartDate: text(date),
        StartTime,
        EndTime,
        Subject,
        Room,
        HubName: 'Year 5 Maple',
        SubGroupName: '',
        LeId,
        LeName: lessons.get(LeId)?.Name,
        SessionId: LeId === GARDEN || LeId === WATER || LeId === 52 ? MAPLE : 0,
      })),
  );
}

export const assessment: Assessment = {
  AssessmentId: 1,
  Id: 1,
  Title: 'My garden year',
  SessionId: MAPLE,
  SessionUserType: LEARNER,
  AssessmentTasks: [
    ['Which plant would you take home, and why?', 'A reason that fits the place at home.'],
    ['Plan a bed for a shady corner. A drawing is welcome.', 'Ferns, hostas, woodruff.'],
    ['Record a minute of garden and tell what can be heard.', 'Bees, a rake, the tram.'],
  ].map(([question = '', answer = ''], at) => ({
    Id: at + 1,
    AssessmentId: 1,
    Description: `<p>${question}</p>`,
    DescriptionMarkdown: question,
    Answer: `<p>${answer}</p>`,
    AnswerMarkdown: answer,
  })),
};
