// Lists the media files of a record in the order in which they are downloaded for offline use. Duplicates are not
// removed. An entry may be two URLs of one video, joined by "|": the second is tried if the first fails. The texts come
// from users and may be very long, so the patterns must not take more than linear time, even for malformed HTML.
import type { Assessment, Le, Plan } from '../records';
import { assetAddress, versionedAddress } from './fields';

/** Also matches an unclosed tag or quote. Otherwise each "<" would search to the end of the text, in quadratic time. */
const TAG = /<([a-z][a-z0-9]*)((?:[^"'>]+|"[^"]*(?:"|$)|'[^']*(?:'|$))*)(?:>|$)/gi;
const SRC = /\ssrc\s*=\s*"([^"\s]+)"/i;
const POSTER = /\sposter\s*=\s*"([^"\s]+)"/i;
const HREF = /\shref\s*=\s*"([^"]+)"/i;
const DOCUMENT = /.\.(?:pdf|txt|rtf|docx?|csv|xlsx?|pptx?|sldx|ppsx|odp|ods|odt)$/;

const FILM =
  /\(vimeo:\s*"([^"\s]*)"\s+stream:\s*"[^"\s]*"\s+thumbnail:\s*"([^"\s]*)"\s+source:\s*"([^"\s]*)"\s*\)/gi;

/** Returns images and audio first, then videos, then their posters, and linked documents last. */
function mediaOfHtml(html: string | undefined): string[] {
  const tags = [...(html ?? '').matchAll(TAG)].map(([, name = '', attributes = '']) => ({
    name: name.toLowerCase(),
    attributes,
  }));
  const attributeValues = (names: string[], attribute: RegExp) =>
    tags.flatMap(({ name, attributes }) => {
      const address = names.includes(name) && attribute.exec(attributes)?.[1];
      // Downloaded files are found by the URL that the page requests, and that is unescaped.
      return address ? [address.replaceAll('&amp;', '&')] : [];
    });
  return [
    ...attributeValues(['img', 'audio'], SRC).filter((address) => !address.startsWith('data')),
    ...attributeValues(['video'], SRC).map((address) => `${address}|${address}`),
    ...attributeValues(['video'], POSTER),
    ...attributeValues(['a'], HREF).filter((address) => DOCUMENT.test(address)),
  ];
}

/** Returns the target of each `![text](target)`. */
function imagesOfLine(line: string) {
  const targets: string[] = [];
  for (let at = line.indexOf('!['); at >= 0; ) {
    const start = line.indexOf('](', at);
    const end = start < 0 ? start : line.indexOf(')', start);
    if (end < 0) break;
    targets.push(line.slice(start + 2, end).replace(/^(?:audio|video):/i, ''));
    at = line.indexOf('![', end);
  }
  return targets;
}

function mediaOfMarkdown(markdown: string | undefined): string[] {
  const text = markdown ?? '';
  return [
    ...text
      .split('\n')
      .flatMap(imagesOfLine)
      .filter((target) => target && !/\s/.test(target)),
    ...[...text.matchAll(FILM)].flatMap(([, vimeo = '', thumbnail = '', source = '']) => [
      `${vimeo}|${source || vimeo}`,
      thumbnail,
    ]),
  ];
}

const listOfOne = (address: string | undefined) => (address ? [address] : []);

/** Needs the lesson as the server sends it: the one in the Redux store only has the ids of its maps. */
export const mediaOfLe = (le: Le): string[] => [
  ...listOfOne(versionedAddress(le.AuthProfileImagePath)),
  ...listOfOne(assetAddress(le.CoverImagePath)),
  ...(le.Sitemaps ?? []).flatMap((map) => [
    ...listOfOne(assetAddress(map.ImagePath)),
    ...(map.Points ?? [])
      .flatMap((point) => point.Phases ?? [])
      .flatMap((phase) => [
        ...listOfOne(assetAddress(phase.Tphase?.Icon)),
        ...(phase.Steps ?? []).flatMap((step) => [
          ...mediaOfHtml(`${step.Content ?? ''} ${step.Answer ?? ''}`),
          ...mediaOfHtml(step.MCQ?.Question),
          ...(step.MCQ?.Choices ?? []).flatMap((choice) => mediaOfHtml(choice.Choice)),
        ]),
      ]),
  ]),
];

export const mediaOfPlans = (plans: Plan[]) =>
  plans.flatMap((plan) => mediaOfMarkdown(plan.Introduction_MarkDown));

export const mediaOfAssessments = (assessments: Assessment[]) =>
  assessments
    .flatMap((assessment) => assessment.AssessmentTasks ?? [])
    .flatMap((task) =>
      mediaOfMarkdown(`${task.DescriptionMarkdown ?? ''} ${task.AnswerMarkdown ?? ''}`),
    );
