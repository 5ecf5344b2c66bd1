// Functions for writing the tutorial's steps in Markdown. They also convert the Markdown to HTML, which the lesson
// player shows.
import { Marked } from 'marked';
import type { Step } from '../records';
import type { MediaName } from './media';

export const TUTORIAL_EXT_ID = '62B5FFDC-4BCE-49E0-BE29-795840F671B1';
/**
 * The URL under which a media file of the tutorial is stored on the device. Nothing is ever downloaded from this URL.
 */
export const mediaUrl = (name: MediaName) =>
  `https://assets.tiro.example/assets/le/${TUTORIAL_EXT_ID}/${name}`;

const PICTURE_WIDTH = 624;
/** The image's size prevents a layout shift when the image has loaded. `altText` is for screen readers. */
export const picture = (name: MediaName, height: number, altText: string) =>
  `![${altText}](${mediaUrl(name)} "${PICTURE_WIDTH} x ${height}")`;
export const sound = (name: MediaName) => `![](audio:${mediaUrl(name)})`;
export const film = (name: MediaName) => `![](vimeo:"${mediaUrl(name)}")`;

const FILM_HREF = /^vimeo:"(.*)\.mp4"$/;
const IMAGE_SIZE = /^(\d+) x (\d+)$/;
const marked = new Marked({
  renderer: {
    image({ href, text, title }) {
      if (href.startsWith('audio:')) return `<audio controls src="${href.slice(6)}"></audio>`;
      const videoPath = FILM_HREF.exec(href)?.[1];
      // The preview image (`poster`) has the same name as the video.
      if (videoPath)
        return `<video controls src="${videoPath}.mp4" poster="${videoPath}.jpg"></video>`;
      const [, width, height] = IMAGE_SIZE.exec(title ?? '') ?? [];
      return `<img src="${href}" alt="${text}" width="${width}" height="${height}">`;
    },
  },
});
const html = (markdown: string) => marked.parse(markdown, { async: false }).trim();

/** A step without the fields that depend on its position in the lesson. */
export type TutorialStep = Omit<Step, 'LePhaseId' | 'StepNo'>;

// Never change the id of a step: learners' answers are stored under it.

export const textStep = (Id: number, text: string): TutorialStep => ({
  Id,
  Type: 0,
  IsQuestion: false,
  Content: html(text),
  ContentMarkdown: text,
});

export const questionStep = (
  Id: number,
  question: string,
  sampleAnswer: string,
  otherFields?: Partial<Step>,
): TutorialStep => ({
  Id,
  Type: 1,
  IsQuestion: true,
  SessionShowAnswer: true,
  Content: html(question),
  ContentMarkdown: question,
  Answer: html(sampleAnswer),
  AnswerMarkdown: sampleAnswer,
  ...otherFields,
});

/** The question at the end of a point. */
export const reflectionStep = (
  Id: number,
  question: string,
  sampleAnswer: string,
): TutorialStep => ({
  Id,
  Type: 3,
  IsQuestion: true,
  Question: question,
  Content: html(question),
  ContentMarkdown: question,
  Answer: html(sampleAnswer),
});
