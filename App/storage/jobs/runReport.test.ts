import { expect, test } from 'vitest';
import { shownToast } from '../../shell/store/ToastHelper';
import { createRunReport } from './runReport';

const sent = { kind: 'success', title: 'Sent' } as const;
const refused = { kind: 'error', title: 'Too large' } as const;

test.each([
  { file: sent, message: '"Frogs", an answer' },
  { file: refused, message: 'Sent: an answer. Not accepted: a file of the journal.' },
])(
  'the toast about several sent records shows the title of a journal entry, or its file if the file was refused',
  (testCase) => {
    shownToast.set(null);
    const report = createRunReport();
    report.addResult(sent, 'entry 1', '"Frogs"');
    report.addResult(testCase.file, 'entry 1', 'a file of the journal');
    report.addResult(sent, 'answer 7');
    report.finish(false);
    expect(shownToast.get()?.message).toContain(testCase.message);
  },
);
