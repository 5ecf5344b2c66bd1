// Lists the URLs of a record's media files, in the order in which they are downloaded for offline use. Duplicates are
// not removed. An entry may be two URLs of one video, joined by "|": the second is tried if the first fails. The texts
// come from users and may be very long, so the patterns must take no more than linear time, even for malformed HTML.
import type { Assessment, Le, Plan } from '../records';
import { toAssetUrl, toImageUrl } from './fields';

/**
 * Also matches an unclosed tag or quote. Otherwise, the search would continue to the end of the text from each "<",
 * which takes quadratic time.
 */
const HTML_TAG = /<([a-z][a-z0-9]*)((?:[^"'>]+|"[^"]*(?:"|$)|'[^']*(?:'|$))*)(?:>|$)/gi;
const SRC_ATTRIBUTE = /\ssrc\s*=\s*"([^"\s]+)"/i;
const POSTER_ATTRIBUTE = /\sposter\s*=\s*"([^"\s]+)"/i;
const HREF_ATTRIBUTE = /\shref\s*=\s*"([^"]+)"/i;
const DOCUMENT_FILE = /.\.(?:pdf|txt|rtf|docx?|csv|xlsx?|pptx?|sldx|ppsx|odp|ods|odt)$/;

const VIMEO_FILM =
  /\(vimeo:\s*"([^"\s]*)"\s+stream:\s*"[^"\s]*"\s+thumbnail:\s*"([^"\s]*)"\s+source:\s*"([^"\s]*)"\s*\)/gi;

/** Returns images and audio first, then videos, then their posters, and linked documents last. */
function mediaOfHtml(html: string | undefined): string[] {
  const tags = [...(html ?? '').matchAll(HTML_TAG)].map(([, name = '', attributes = '']) => ({
    name: name.toLowerCase(),
    attributes,
  }));
  const attributeValues = (names: string[], attribute: RegExp) =>
    tags.flatMap(({ name, attributes }) => {
      const url = names.includes(name) && attribute.exec(attributes)?.[1];
      // Unescapes the URL, because the player looks for downloaded files by their unescaped URL.
      return url ? [url.replaceAll('&amp;', '&')] : [];
    });
  return [
    ...attributeValues(['img', 'audio'], SRC_ATTRIBUTE).filter((url) => !url.startsWith('data')),
    ...attributeValues(['video'], SRC_ATTRIBUTE).map((url) => `${url}|${url}`),
    ...attributeValues(['video'], POSTER_ATTRIBUTE),
    ...attributeValues(['a'], HREF_ATTRIBUTE).filter((url) => DOCUMENT_FILE.test(url)),
  ];
}

/** Returns the target of each `![text](target)`. */
function mediaTargetsOfLine(line: string) {
  const targets: string[] = [];
  for (let position = line.indexOf('!['); position >= 0; ) {
    const start = line.indexOf('](', position);
    const end = start < 0 ? start : line.indexOf(')', start);
    if (end < 0) break;
    targets.push(line.slice(start + 2, end).replace(/^(?:audio|video):/i, ''));
    position = line.indexOf('![', end);
  }
  return targets;
}

function mediaOfMarkdown(markdown: string | undefined): string[] {
  const text = markdown ?? '';
  return [
    ...text
      .split('\n')
      .flatMap(mediaTargetsOfLine)
      .filter((target) => target && !/\s/.test(target)),
    ...[...text.matchAll(VIMEO_FILM)].flatMap(
      ([, vimeoUrl = '', thumbnailUrl = '', sourceUrl = '']) => [
        `${vimeoUrl}|${sourceUrl || vimeoUrl}`,
        thumbnailUrl,
      ],
    ),
  ];
}

const listIfPresent = (url: string | undefined) => (url ? [url] : []);

/** Needs a whole lesson from the server. Lessons in the Redux store have only the ids of their maps. */
export const mediaOfLe = (le: Le): string[] => [
  ...listIfPresent(toImageUrl(le.AuthProfileImagePath)),
  ...listIfPresent(toAssetUrl(le.CoverImagePath)),
  ...(le.Sitemaps ?? []).flatMap((map) => [
    ...listIfPresent(toAssetUrl(map.ImagePath)),
    ...(map.Points ?? [])
      .flatMap((point) => point.Phases ?? [])
      .flatMap((phase) => [
        ...listIfPresent(toAssetUrl(phase.Tphase?.Icon)),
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
