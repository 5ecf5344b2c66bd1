import { expect, test } from 'vitest';
import { shownToast } from '../../shell/store/ToastHelper';
import { createRunReport } from './runReport';

const sent = { kind: 'success', title: 'Sent' } as const;
const refused = { kind: 'error', title: 'Too large' } as const;

test.each([
  {
    name: 'if a journal entry and its file are sent, the toast shows the title of the entry',
    file: sent,
    message: '"Frogs", an answer',
  },
  {
    name: 'if the file of a journal entry is rejected, the toast lists the file as not accepted',
    file: refused,
    message: 'Sent: an answer. Not accepted: a file of the journal.',
  },
])('$name', (testCase) => {
  shownToast.set(null);
  const report = createRunReport();
  report.addResult(sent, 'entry 1', '"Frogs"');
  report.addResult(testCase.file, 'entry 1', 'a file of the journal');
  report.addResult(sent, 'answer 7');
  report.finish(false);
  expect(shownToast.get()?.message).toContain(testCase.message);
});
