import { expect, test } from 'vitest';
import { Database } from './Database';

test('newOfflineJournal accepts an entry from the server and an entry from the journal form', () => {
  const formEntry = {
    extId: 'E',
    answeredDate: 'now',
    journalDate: 'then',
    content: 'c',
    LitstOfEquations: [],
  };
  expect(Database.newOfflineJournal(formEntry, [], 'K')).toMatchObject({
    extId: 'E',
    journalId: 0,
    journalDate: 'then',
    answeredDate: 'now',
    attachments: '[]',
    content: 'c',
    name: 'New Journal',
  });
  const serverEntry = { Id: 12, ExtId: 'S', JournalDate: 'then', AnsweredDate: 'now', Name: 'N' };
  expect(Database.newOfflineJournal(serverEntry, [{ id: 1 }], 'K')).toMatchObject({
    extId: 'S',
    journalId: 12,
    journalDate: 'then',
    answeredDate: 'now',
    attachments: '[{"id":1}]',
    name: 'N',
  });
});

test('newAssessmentAnswer replaces missing and invalid values with defaults, but keeps 0 and empty lists', () => {
  const answer = { ARID: 1, sessionId: 5, taskId: 2, assessmentId: 3 };
  const buildAnswer = (otherFields: object) =>
    Database.newAssessmentAnswer({ ...answer, ...otherFields }, 'K');
  expect(buildAnswer({ commentResult: '2' })).toMatchObject({ attachments: '', commentResult: -1 });
  expect(buildAnswer({ commentResult: 0, files: [] })).toMatchObject({
    attachments: '[]',
    commentResult: 0,
  });
});

test('the database rows for a lesson can be created from a library entry or from a whole lesson', () => {
  const le = { LeId: 77, Id: 1, SessionId: 5, Name: 'N', Subject: 'S' };
  expect(Database.newOfflineLE(le)).toMatchObject({ id: 77, isDownloaded: false, downloadSize: 0 });
  expect(Database.newOfflineLE({ Id: 522, IsDefaultLE: true })).toMatchObject({
    id: 522,
    isDefaultLE: true,
  });
  expect(Database.newUserGroupLE(77, 'u', 'K', le, false).id).toBe('K-77-5');
  expect(Database.newFolderLe(le, 'K')).toMatchObject({
    Id: 'K-77-5',
    ParentId: 0,
    SubjectName: 'S',
  });
});
