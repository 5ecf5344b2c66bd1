// The files that a record shows, in the order in which they are fetched for reading without a network. What is used
// twice is listed twice. An entry may hold two addresses of one film, joined by "|": the second is for when the first
// fails. The texts come from outside and may be long: each scan takes time in proportion to its text, whatever it is.
import type { Assessment, Le, Plan } from '../records';
import { assetAddress, versionedAddress } from './fields';

/** Matches from every "<" before a letter, also where the tag or a quote never ends, so it never looks twice. */
const TAG = /<([a-z][a-z0-9]*)((?:[^"'>]+|"[^"]*(?:"|$)|'[^']*(?:'|$))*)(?:>|$)/gi;
const SRC = /\ssrc\s*=\s*"([^"\s]+)"/i;
const POSTER = /\sposter\s*=\s*"([^"\s]+)"/i;
const HREF = /\shref\s*=\s*"([^"]+)"/i;
const DOCUMENT = /.\.(?:pdf|txt|rtf|docx?|csv|xlsx?|pptx?|sldx|ppsx|odp|ods|odt)$/;

const FILM =
  /\(vimeo:\s*"([^"\s]*)"\s+stream:\s*"[^"\s]*"\s+thumbnail:\s*"([^"\s]*)"\s+source:\s*"([^"\s]*)"\s*\)/gi;

/** Pictures and sounds first, then films, their posters, and last the linked documents. */
function mediaOfHtml(html: string | undefined): string[] {
  const tags = [...(html ?? '').matchAll(TAG)].map(([, name = '', attributes = '']) => ({
    name: name.toLowerCase(),
    attributes,
  }));
  const found = (names: string[], attribute: RegExp) =>
    tags.flatMap(({ name, attributes }) => {
      const address = names.includes(name) && attribute.exec(attributes)?.[1];
      // The page that shows the text asks for the address as the browser reads it.
      return address ? [address.replaceAll('&amp;', '&')] : [];
    });
  return [
    ...found(['img', 'audio'], SRC).filter((address) => !address.startsWith('data')),
    ...found(['video'], SRC).map((address) => `${address}|${address}`),
    ...found(['video'], POSTER),
    ...found(['a'], HREF).filter((address) => DOCUMENT.test(address)),
  ];
}

/** `![text](target)` */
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

const present = (address: string | undefined) => (address ? [address] : []);

/** Takes the whole lesson as the service sends it: the store's copy names its maps by id. */
export const mediaOfLe = (le: Le): string[] => [
  ...present(versionedAddress(le.AuthProfileImagePath)),
  ...present(assetAddress(le.CoverImagePath)),
  ...(le.Sitemaps ?? []).flatMap((map) => [
    ...present(assetAddress(map.ImagePath)),
    ...(map.Points ?? [])
      .flatMap((point) => point.Phases ?? [])
      .flatMap((phase) => [
        ...present(assetAddress(phase.Tphase?.Icon)),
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
