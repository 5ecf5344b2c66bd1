/** Matches test ids such as "loginBtn", which many controls get as their label instead of an accessible name. */
const TEST_ID_PATTERN = /^[a-z\d]+[A-Z]\w*$|^[A-Z]\w+Btn$/;

/** Accessible names of controls that show only an icon, by test id. */
const ICON_BUTTON_NAMES: Record<string, string> = {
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

/**
 * Returns the test id and the accessible name of a control whose `label` may be either. If `label` is a test id, the
 * name is `visibleText`, or else the one in `ICON_BUTTON_NAMES`. A lower-case label such as "email" only counts as a
 * test id if there is a `visibleText`.
 */
export function splitLabel(label: string | undefined, visibleText?: string) {
  const isTestId =
    TEST_ID_PATTERN.test(label ?? '') || (!!visibleText && /^[a-z\d]+$/.test(label ?? ''));
  if (!label || !isTestId) return { name: label ?? visibleText };
  return { testId: label, name: visibleText || ICON_BUTTON_NAMES[label] };
}
