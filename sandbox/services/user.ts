import {
  type Call,
  checkFields,
  HttpError,
  InvalidRequest,
  publicRoute,
  roleRoute,
  userRoute,
} from '../calls.ts';
import * as is from '../guards.ts';
import type { User } from '../sample/people.ts';
import { addUser, findUser, sendConfirmationEmail } from './auth.ts';

/** Oldest builds of the app that may still be used. The app expects the one for iOS first. */
const OLDEST_BUILDS = JSON.stringify([{ iosversioncode: 1 }, { androidversioncode: 1 }]);
const MAX_ACTIVE_MEMBERS = 3;

const profileOf = ({ Profile, Accounts, Children }: User) => ({ Profile, Accounts, Children });

/** A 400 for an invalid form, with the error messages of each field. The key '' is for the form as a whole. */
const invalidForm = (ModelState: Record<string, string[]>) =>
  new HttpError(400, { Message: 'The request is invalid.', ModelState });

function checkClientName(call: Call) {
  if (!/^(android|ios)$/.test(String(call.headers['x-tiro-client']))) {
    throw new InvalidRequest('"X-Tiro-Client" must be "android" or "ios"');
  }
}

/** Error messages for a new password. `name` is the name of its field in the request. */
const passwordErrors = (name: string, password: string, again: string) => ({
  ...(password.length < 6 && {
    [`model.${name}`]: ['The Password must be at least 6 characters long.'],
  }),
  ...(password !== again && {
    'model.ConfirmPassword': ['The password and confirmation password do not match.'],
  }),
});

function register(call: Call) {
  const input = checkFields(call.body, {
    username: is.text,
    email: is.text,
    FirstName: is.text,
    LastName: is.text,
    password: is.text,
    confirmpassword: is.text,
    IPAddress: is.text,
    City: is.text,
    Region: is.text,
    CountryCode: is.text,
    ParentEmail: is.text,
    NeedParentalConsent: is.text,
    DOB: is.text,
    Newsletter: is.text,
  });
  const fieldErrors: string[] = [];
  if (!/^\S+@\S+$/.test(input.email))
    fieldErrors.push('The Email field is not a valid e-mail address.');
  if (findUser(call.state, input.email))
    fieldErrors.push(`Email '${input.email}' is already taken.`);
  const wrong = {
    ...passwordErrors('Password', input.password, input.confirmpassword),
    ...(fieldErrors.length > 0 && { '': fieldErrors }),
  };
  if (Object.keys(wrong).length > 0) throw invalidForm(wrong);

  const user = addUser(call.state, input.email, input.FirstName, input.LastName);
  user.password = input.password;
  user.Profile.EmailConfirmed = false;
  if (input.NeedParentalConsent === 'true') user.awaitsConfirmationBy = 'parent';
  sendConfirmationEmail(call, user, input.ParentEmail);
  return '';
}

export const user = [
  publicRoute('GET /api/accounts/isserverready', () => OLDEST_BUILDS),
  publicRoute('POST /api/accounts/register', register),
  publicRoute('POST /api/accounts/forgotpassword', (call) => {
    const { email } = checkFields(call.body, { email: is.text });
    const found = findUser(call.state, email);
    if (!found) throw invalidForm({ email: ['There is no account with this name.'] });
    call.sendEmail(found.Profile.Email, `Your password is "${found.password}".`);
    return '';
  }),

  userRoute('GET /users/accts', (call) => {
    checkClientName(call);
    return profileOf(call.user);
  }),
  roleRoute('PUT /users/lastactive', (call) => {
    checkClientName(call);
    for (const group of call.user.Accounts.flatMap((account) => account.Groups)) {
      group.IsLastActive = group === call.role;
    }
    return profileOf(call.user);
  }),
  // 1 opens links to the encyclopedia in the browser, 2 in a preview, 3 also lets the user look up selected words.
  roleRoute('GET /users/feature/:feature/tier', ({ role }) => (role.Name === 'Learner' ? 2 : 3)),
  roleRoute('POST /api/accounts/ChangePassword', (call) => {
    const input = checkFields(call.body, {
      OldPassword: is.text,
      NewPassword: is.text,
      ConfirmPassword: is.text,
    });
    const wrong = {
      ...(input.OldPassword !== call.user.password && { '': ['Incorrect password.'] }),
      ...passwordErrors('NewPassword', input.NewPassword, input.ConfirmPassword),
    };
    if (Object.keys(wrong).length > 0) throw invalidForm(wrong);
    call.user.password = input.NewPassword;
    return '';
  }),
  roleRoute('POST /api/accounts/profilepic', async (call) => {
    const [photo] = call.files;
    if (!photo) throw new InvalidRequest('the field "profile" must hold a file');
    call.user.Profile.ProfileImagePath = await call.saveFile('user', photo);
    return call.user.Profile.ProfileImagePath;
  }),

  // Despite the path, these are not children, but users whom an account holder has invited.
  roleRoute('GET /api/accounts/child', ({ user: { members } }) => members),
  roleRoute('POST /api/accounts/child', (call) => {
    const input = checkFields(call.body, { Email: is.text, FirstName: is.text, LastName: is.text });
    const { members } = call.user;
    if (!/^\S+@\S+$/.test(input.Email)) {
      throw invalidForm({ Email: ['The Email field is not a valid e-mail address.'] });
    }
    if (members.filter(({ Status }) => Status === 1).length >= MAX_ACTIVE_MEMBERS) {
      throw invalidForm({ Email: ['Only 3 users can be active at a time.'] });
    }
    const ChildId = call.user.Profile.Id * 100 + members.length + 1;
    members.push({ ...input, ChildId, Status: 1 });
    call.sendEmail(input.Email, `${call.user.Profile.FirstName} invites you to Tiro.`);
    return ChildId;
  }),
  roleRoute('PUT /api/accounts/child', (call) => {
    const { Email, Status } = checkFields(call.body, { Email: is.text, Status: is.number });
    const member = call.user.members.find((each) => each.Email === Email);
    if (!member) throw new HttpError(404, { Message: 'Nobody with this address was invited.' });
    member.Status = Status;
    return '';
  }),

  publicRoute('POST /api/accounts/regtoken', (call) => {
    call.state.pushTokens.push(checkFields(call.body, { devicetype: is.number, token: is.text }));
    return '';
  }),
  userRoute('POST /api/accounts/userregtoken', (call) => {
    const input = checkFields(call.body, { devicetype: is.number, token: is.text });
    const { pushTokens } = call.state;
    const existing = pushTokens.find(({ token }) => token === input.token);
    if (existing) existing.user = call.user.Profile.Id;
    else pushTokens.push({ ...input, user: call.user.Profile.Id });
    return '';
  }),
  userRoute('POST /api/accounts/userUnregDeviceToken', (call) => {
    const input = checkFields(call.body, { devicetype: is.number, token: is.text });
    call.state.pushTokens = call.state.pushTokens.filter(({ token }) => token !== input.token);
    return '';
  }),
  // The QR code of an account contains its e-mail address.
  userRoute('POST /api/accounts/qr', (call) => {
    const found = typeof call.body === 'string' ? findUser(call.state, call.body) : undefined;
    if (!found) throw new HttpError(404, { Message: 'Nobody has this code.' });
    return found.Profile;
  }),
  roleRoute('POST /users/hub/invite', (call) => {
    const input = checkFields(call.body, {
      Email: is.text,
      FirstName: is.text,
      LastName: is.text,
      Status: is.number,
      SessionId: is.number,
      HubUserType: is.number,
      NeedParentalConsent: is.boolean,
      ParentEmail: is.text,
    });
    const { Email, ParentEmail, NeedParentalConsent } = input;
    const [name = ''] = Email.split('@');
    const user = findUser(call.state, Email) ?? addUser(call.state, Email, name, '');
    const letter = `${call.user.Profile.FirstName} invites you to a hub of Tiro.`;
    call.sendEmail(NeedParentalConsent ? ParentEmail : Email, letter);
    return user.Profile.Id;
  }),
];
