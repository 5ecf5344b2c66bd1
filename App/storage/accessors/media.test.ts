import { expect, test } from 'vitest';
import { AppConfig } from '../../shell/store/Config';
import { mediaOfAssessments, mediaOfLe, mediaOfPlans } from './media';

const mediaOf = (Content: string) =>
  mediaOfLe({
    Sitemaps: [{ Id: 1, Points: [{ Id: 1, Phases: [{ Id: 1, Steps: [{ Id: 1, Content }] }] }] }],
  });

test.each([
  [
    'images and audio are listed before videos and their posters',
    '<VIDEO controls src="v.mp4" poster="p.jpg"></VIDEO><img alt="a > b" src="a.png"><audio src="s.mp3">',
    ['a.png', 's.mp3', 'v.mp4|v.mp4', 'p.jpg'],
  ],
  ['HTML entities in URLs are decoded', '<img src="a?x=1&amp;y=2">', ['a?x=1&y=2']],
  [
    'data URLs and data-src attributes are ignored',
    '<img src="data:image/png;base64,AA"><img data-src="b.png">',
    [],
  ],
  [
    'links are listed only if they lead to documents',
    '<a href="notes.pdf">1</a><a href="notes.PDF">2</a><a href="notes.pdf?x=1">3</a><a href="index.html">4</a><a href=".txt">5</a>',
    ['notes.pdf'],
  ],
])('%s', (_, html, urls) => expect(mediaOf(html)).toEqual(urls));

test('mediaOfLe lists the images of the lesson first, then the files of its steps, including duplicates', () => {
  const asset = (path: string) => AppConfig.assetUrl + path;
  const picture = '<img src="a.png">';
  const steps = [
    { Id: 1, Content: picture, Answer: '<img src="b.png">' },
    {
      Id: 2,
      Content: picture,
      ContentMarkdown: '![](not.png)',
      MCQ: {
        Question: '<img src="q.png">',
        Choices: [{ Id: 1, Choice: '<img src="c1.png">' }, { Id: 2 }],
      },
    },
  ];
  const le = {
    AuthProfileImagePath: 'user/p.jpg',
    CoverImagePath: 'le/c.jpg',
    Sitemaps: [
      { Id: 1, ImagePath: 'le/m.jpg' },
      { Id: 2, Points: [{ Id: 1, Phases: [{ Id: 1, Tphase: { Icon: 'i.png' }, Steps: steps }] }] },
    ],
  };
  expect(mediaOfLe(le)).toEqual([
    ...['user/p.jpg', 'le/c.jpg', 'le/m.jpg', 'i.png'].map(asset),
    'a.png',
    'b.png',
    'a.png',
    'q.png',
    'c1.png',
  ]);
  expect(mediaOfLe({})).toEqual([]);
});

test('in a Markdown text, files in "![](…)" are listed first, then other videos with fallback URLs and thumbnails', () => {
  const createVideoMarkdown = (source: string) =>
    `(vimeo: "v.mp4" stream: "s.m3u8" thumbnail: "t.jpg" source: "${source}" )`;
  expect(
    mediaOfPlans([
      {
        Introduction_MarkDown: `${createVideoMarkdown('o.mp4')}![](a.png) ![x](Video:b.mp4) ![x](c d.png)`,
      },
      {},
      { Introduction_MarkDown: createVideoMarkdown('') },
    ]),
  ).toEqual(['a.png', 'b.mp4', 'v.mp4|o.mp4', 't.jpg', 'v.mp4|v.mp4', 't.jpg']);
  const task = { Id: 1, DescriptionMarkdown: '![](a.png)', AnswerMarkdown: '![](b.png)' };
  expect(
    mediaOfAssessments([{ AssessmentId: 1 }, { AssessmentId: 2, AssessmentTasks: [task] }]),
  ).toEqual(['a.png', 'b.png']);
});

test.each(['<a', '<a href="', '<a href="x" ', '![', '](', '![](', '(vimeo:"', ' src="'])(
  'a text that repeats %s 100,000 times is searched for media files within a second',
  (repeatedText) => {
    const text = repeatedText.repeat(100_000);
    const start = performance.now();
    mediaOf(text);
    mediaOfPlans([{ Introduction_MarkDown: text }]);
    expect(performance.now() - start).toBeLessThan(1000);
  },
);
