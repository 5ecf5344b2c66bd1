// The media files of the tutorial. The two maps and the cover are made from the SVG files in `drawings`.
import actionphase from './media/actionphase.png';
import answer from './media/answer.jpg';
import attach from './media/attach.jpg';
import author from './media/author.jpg';
import choice from './media/choice.jpg';
import cover from './media/cover.jpg';
import downloads from './media/downloads.jpg';
import entry from './media/entry.jpg';
import feedback from './media/feedback.jpg';
import forum from './media/forum.jpg';
import hub from './media/hub.jpg';
import journal from './media/journal.jpg';
import knowledgephase from './media/knowledgephase.png';
import library from './media/library.jpg';
import menu from './media/menu.jpg';
import more from './media/more.jpg';
import notes from './media/notes.mp3';
import phases from './media/phases.jpg';
import pins from './media/pins.jpg';
import plan from './media/plan.jpg';
import reflectionphase from './media/reflectionphase.png';
import start from './media/start.jpg';
import tour from './media/tour.jpg';
import tourFilm from './media/tour.mp4';

export const media = {
  'actionphase.png': actionphase,
  'answer.jpg': answer,
  'attach.jpg': attach,
  'author.jpg': author,
  'choice.jpg': choice,
  'cover.jpg': cover,
  'downloads.jpg': downloads,
  'entry.jpg': entry,
  'feedback.jpg': feedback,
  'forum.jpg': forum,
  'hub.jpg': hub,
  'journal.jpg': journal,
  'knowledgephase.png': knowledgephase,
  'library.jpg': library,
  'menu.jpg': menu,
  'more.jpg': more,
  'notes.mp3': notes,
  'phases.jpg': phases,
  'pins.jpg': pins,
  'plan.jpg': plan,
  'reflectionphase.png': reflectionphase,
  'start.jpg': start,
  'tour.jpg': tour,
  'tour.mp4': tourFilm,
};
export type MediaName = keyof typeof media;
