/** What automation calls a control is written like this, "loginBtn"; what people hear is not. */
const IDENTIFIER = /^[a-z\d]+[A-Z]\w*$|^[A-Z]\w+Btn$/;

/** What controls are called that show no word. */
const NAMES: Record<string, string> = {
  showDrawerIcon: 'Menu',
  closeBtn: 'Remove',
  clearBtn: 'Clear',
  clearIcon: 'Clear',
  searchBtn: 'Filter',
  searchIcon: 'Search',
  searchTxt: 'Search',
  summitBtn: 'Submit',
  editAnswerBtn: 'Edit answer',
  EditImageBtn: 'Edit picture',
  questionBtn: 'Hint',
  closeCommentBtn: 'Close',
  showMap: 'Show map',
  eventList: 'Show list',
  plannerShareIcon: 'Share',
  stopDownloadLabel: 'Stop download',
  cancelSelectedLe: 'Cancel selection',
  startSelectLe: 'Select',
  downloadSelectedLeButton: 'Download selected',
};

/** Tells the two apart. A control's own `word` is its name, unless it was given another; one without capitals is none. */
export function namesOf(label: string | undefined, word?: string) {
  const isIdentifier = IDENTIFIER.test(label ?? '') || (!!word && /^[a-z\d]+$/.test(label ?? ''));
  if (!label || !isIdentifier) return { name: label ?? word };
  return { identifier: label, name: word || NAMES[label] };
}
