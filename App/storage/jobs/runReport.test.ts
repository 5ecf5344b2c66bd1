import { expect, test } from 'vitest';
import { shownToast } from '../../shell/store/ToastHelper';
import { createRunReport } from './runReport';

const sentToast = { kind: 'success', title: 'Sent' } as const;
const refusedToast = { kind: 'error', title: 'Too large' } as const;

test.each([
  {
    name: 'if a journal entry and its file are sent, the toast shows the title of the entry',
    file: sentToast,
    message: '"Frogs", an answer',
  },
  {
    name: 'if the file of a journal entry is rejected, the toast lists the file as not accepted',
    file: refusedToast,
    message: 'Sent: an answer. Not accepted: a file of the journal.',
  },
])('$name', (testCase) => {
  shownToast.set(null);
  const report = createRunReport();
  report.addResult(sentToast, 'entry 1', '"Frogs"');
  report.addResult(testCase.file, 'entry 1', 'a file of the journal');
  report.addResult(sentToast, 'answer 7');
  report.finish(false);
  expect(shownToast.get()?.message).toContain(testCase.message);
});
