import { type Call, fields, inRole, open, Refusal, signedIn, WireFault } from '../calls.ts';
import * as is from '../kinds.ts';
import type { User } from '../sample/people.ts';
import { askForConfirmation, findUser, newcomer } from './auth.ts';

/** Oldest builds of the app that may still be used. The app expects the one for iOS first. */
const LOWEST_BUILDS = JSON.stringify([{ iosversioncode: 1 }, { androidversioncode: 1 }]);
const MOST_MEMBERS = 3;

const profileOf = ({ Profile, Accounts, Children }: User) => ({ Profile, Accounts, Children });

/** A 400 for an invalid form, with the error messages of each field. The key '' is for the form as a whole. */
const invalid = (ModelState: Record<string, string[]>) =>
  new Refusal(400, { Message: 'The request is invalid.', ModelState });

function checkClientName(call: Call) {
  if (!/^(android|ios)$/.test(String(call.headers['x-tiro-client']))) {
    throw new WireFault('"X-Tiro-Client" must be "android" or "ios"');
  }
}

/** Error messages for a new password. `name` is the name of its field in the request. */
const passwordFaults = (name: string, password: string, again: string) => ({
  ...(password.length < 6 && {
    [`model.${name}`]: ['The Password must be at least 6 characters long.'],
  }),
  ...(password !== again && {
    'model.ConfirmPassword': ['The password and confirmation password do not match.'],
  }),
});

function register(call: Call) {
  const given = fields(call.body, {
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
  const faults: string[] = [];
  if (!/^\S+@\S+$/.test(given.email)) faults.push('The Email field is not a valid e-mail address.');
  if (findUser(call.state, given.email)) faults.push(`Email '${given.email}' is already taken.`);
  const wrong = {
    ...passwordFaults('Password', given.password, given.confirmpassword),
    ...(faults.length > 0 && { '': faults }),
  };
  if (Object.keys(wrong).length > 0) throw invalid(wrong);

  const user = newcomer(call.state, given.email, given.FirstName, given.LastName);
  user.password = given.password;
  user.Profile.EmailConfirmed = false;
  if (given.NeedParentalConsent === 'true') user.waitsFor = 'parent';
  askForConfirmation(call, user, given.ParentEmail);
  return '';
}

export const user = [
  open('GET /api/accounts/isserverready', () => LOWEST_BUILDS),
  open('POST /api/accounts/register', register),
  open('POST /api/accounts/forgotpassword', (call) => {
    const { email } = fields(call.body, { email: is.text });
    const found = findUser(call.state, email);
    if (!found) throw invalid({ email: ['There is no account with this name.'] });
    call.mail(found.Profile.Email, `Your password is "${found.password}".`);
    return '';
  }),

  signedIn('GET /users/accts', (call) => {
    checkClientName(call);
    return profileOf(call.user);
  }),
  inRole('PUT /users/lastactive', (call) => {
    checkClientName(call);
    for (const group of call.user.Accounts.flatMap((account) => account.Groups)) {
      group.IsLastActive = group === call.role;
    }
    return profileOf(call.user);
  }),
  // 1 opens links to the encyclopedia in the browser, 2 in a preview, 3 also lets the user look up selected words.
  inRole('GET /users/feature/:feature/tier', ({ role }) => (role.Name === 'Learner' ? 2 : 3)),
  inRole('POST /api/accounts/ChangePassword', (call) => {
    const given = fields(call.body, {
      OldPassword: is.text,
      NewPassword: is.text,
      ConfirmPassword: is.text,
    });
    const wrong = {
      ...(given.OldPassword !== call.user.password && { '': ['Incorrect password.'] }),
      ...passwordFaults('NewPassword', given.NewPassword, given.ConfirmPassword),
    };
    if (Object.keys(wrong).length > 0) throw invalid(wrong);
    call.user.password = given.NewPassword;
    return '';
  }),
  inRole('POST /api/accounts/profilepic', async (call) => {
    const [photo] = call.files;
    if (!photo) throw new WireFault('the field "profile" must hold a file');
    call.user.Profile.ProfileImagePath = await call.keep('user', photo);
    return call.user.Profile.ProfileImagePath;
  }),

  // Despite the path, these are not children, but users whom an account holder has invited.
  inRole('GET /api/accounts/child', ({ user: { members } }) => members),
  inRole('POST /api/accounts/child', (call) => {
    const given = fields(call.body, { Email: is.text, FirstName: is.text, LastName: is.text });
    const { members } = call.user;
    if (!/^\S+@\S+$/.test(given.Email)) {
      throw invalid({ Email: ['The Email field is not a valid e-mail address.'] });
    }
    if (members.filter(({ Status }) => Status === 1).length >= MOST_MEMBERS) {
      throw invalid({ Email: ['Only 3 users can be active at a time.'] });
    }
    const ChildId = call.user.Profile.Id * 100 + members.length + 1;
    members.push({ ...given, ChildId, Status: 1 });
    call.mail(given.Email, `${call.user.Profile.FirstName} invites you to Tiro.`);
    return ChildId;
  }),
  inRole('PUT /api/accounts/child', (call) => {
    const { Email, Status } = fields(call.body, { Email: is.text, Status: is.number });
    const member = call.user.members.find((each) => each.Email === Email);
    if (!member) throw new Refusal(404, { Message: 'Nobody with this address was invited.' });
    member.Status = Status;
    return '';
  }),

  open('POST /api/accounts/regtoken', (call) => {
    call.state.pushTokens.push(fields(call.body, { devicetype: is.number, token: is.text }));
    return '';
  }),
  signedIn('POST /api/accounts/userregtoken', (call) => {
    const given = fields(call.body, { devicetype: is.number, token: is.text });
    const { pushTokens } = call.state;
    const known = pushTokens.find(({ token }) => token === given.token);
    if (known) known.user = call.user.Profile.Id;
    else pushTokens.push({ ...given, user: call.user.Profile.Id });
    return '';
  }),
  signedIn('POST /api/accounts/userUnregDeviceToken', (call) => {
    const given = fields(call.body, { devicetype: is.number, token: is.text });
    call.state.pushTokens = call.state.pushTokens.filter(({ token }) => token !== given.token);
    return '';
  }),
  // The QR code of an account contains its e-mail address.
  signedIn('POST /api/accounts/qr', (call) => {
    const found = typeof call.body === 'string' ? findUser(call.state, call.body) : undefined;
    if (!found) throw new Refusal(404, { Message: 'Nobody has this code.' });
    return found.Profile;
  }),
  inRole('POST /users/hub/invite', (call) => {
    const given = fields(call.body, {
      Email: is.text,
      FirstName: is.text,
      LastName: is.text,
      Status: is.number,
      SessionId: is.number,
      HubUserType: is.number,
      NeedParentalConsent: is.flag,
      ParentEmail: is.text,
    });
    const { Email, ParentEmail, NeedParentalConsent } = given;
    const [name = ''] = Email.split('@');
    const user = findUser(call.state, Email) ?? newcomer(call.state, Email, name, '');
    const letter = `${call.user.Profile.FirstName} invites you to a hub of Tiro.`;
    call.mail(NeedParentalConsent ? ParentEmail : Email, letter);
    return user.Profile.Id;
  }),
];
