import * as is from '../guards.ts';
import {
  checkFields,
  HttpError,
  InvalidRequest,
  publicRoute,
  roleRoute,
  type ServiceRequest,
  userRoute,
} from '../routes.ts';
import type { User } from '../sample/people.ts';
import { addUser, findUser, sendConfirmationEmail } from './auth.ts';

/** The oldest builds of the app that are still supported. The app expects the build for iOS first. */
const OLDEST_BUILDS = JSON.stringify([{ iosversioncode: 1 }, { androidversioncode: 1 }]);
const MAX_ACTIVE_MEMBERS = 3;

const profileOf = ({ Profile, Accounts, Children }: User) => ({ Profile, Accounts, Children });

/** Creates a 400 with the error messages of each field. Messages about the whole form have the key ''. */
const invalidForm = (ModelState: Record<string, string[]>) =>
  new HttpError(400, { Message: 'The request is invalid.', ModelState });

function checkClientName(request: ServiceRequest) {
  if (!/^(android|ios)$/.test(String(request.headers['x-tiro-client']))) {
    throw new InvalidRequest('"X-Tiro-Client" must be "android" or "ios"');
  }
}

/** Returns the error messages for a new password. `name` is the password's field in the request. */
const passwordErrors = (name: string, password: string, confirmation: string) => ({
  ...(password.length < 6 && {
    [`model.${name}`]: ['The Password must be at least 6 characters long.'],
  }),
  ...(password !== confirmation && {
    'model.ConfirmPassword': ['The password and confirmation password do not match.'],
  }),
});

function register(request: ServiceRequest) {
  const input = checkFields(request.body, {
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
  const emailErrors: string[] = [];
  if (!/^\S+@\S+$/.test(input.email))
    emailErrors.push('The Email field is not a valid e-mail address.');
  if (findUser(request.state, input.email))
    emailErrors.push(`Email '${input.email}' is already taken.`);
  const errors = {
    ...passwordErrors('Password', input.password, input.confirmpassword),
    ...(emailErrors.length > 0 && { '': emailErrors }),
  };
  if (Object.keys(errors).length > 0) throw invalidForm(errors);

  const user = addUser(request.state, input.email, input.FirstName, input.LastName);
  user.password = input.password;
  user.Profile.EmailConfirmed = false;
  if (input.NeedParentalConsent === 'true') user.awaitsConfirmationBy = 'parent';
  sendConfirmationEmail(request, user, input.ParentEmail);
  return '';
}

export const user = [
  publicRoute('GET /api/accounts/isserverready', () => OLDEST_BUILDS),
  publicRoute('POST /api/accounts/register', register),
  publicRoute('POST /api/accounts/forgotpassword', (request) => {
    const { email } = checkFields(request.body, { email: is.text });
    const found = findUser(request.state, email);
    if (!found) throw invalidForm({ email: ['There is no account with this name.'] });
    request.sendEmail(found.Profile.Email, `Your password is "${found.password}".`);
    return '';
  }),

  userRoute('GET /users/accts', (request) => {
    checkClientName(request);
    return profileOf(request.user);
  }),
  roleRoute('PUT /users/lastactive', (request) => {
    checkClientName(request);
    for (const group of request.user.Accounts.flatMap((account) => account.Groups)) {
      group.IsLastActive = group === request.role;
    }
    return profileOf(request.user);
  }),
  // The tier decides how links to the encyclopedia open: with tier 1 in the browser, with tiers 2 and 3 in a preview.
  // With tier 3, the user can also look up selected words.
  roleRoute('GET /users/feature/:feature/tier', ({ role }) => (role.Name === 'Learner' ? 2 : 3)),
  roleRoute('POST /api/accounts/ChangePassword', (request) => {
    const input = checkFields(request.body, {
      OldPassword: is.text,
      NewPassword: is.text,
      ConfirmPassword: is.text,
    });
    const errors = {
      ...(input.OldPassword !== request.user.password && { '': ['Incorrect password.'] }),
      ...passwordErrors('NewPassword', input.NewPassword, input.ConfirmPassword),
    };
    if (Object.keys(errors).length > 0) throw invalidForm(errors);
    request.user.password = input.NewPassword;
    return '';
  }),
  roleRoute('POST /api/accounts/profilepic', async (request) => {
    const [photo] = request.files;
    if (!photo) throw new InvalidRequest('the field "profile" must hold a file');
    request.user.Profile.ProfileImagePath = await request.saveFile('user', photo);
    return request.user.Profile.ProfileImagePath;
  }),

  // Despite "child" in the path, these routes are for users whom the owner of an account has invited.
  roleRoute('GET /api/accounts/child', ({ user: { members } }) => members),
  roleRoute('POST /api/accounts/child', (request) => {
    const input = checkFields(request.body, {
      Email: is.text,
      FirstName: is.text,
      LastName: is.text,
    });
    const { members } = request.user;
    if (!/^\S+@\S+$/.test(input.Email)) {
      throw invalidForm({ Email: ['The Email field is not a valid e-mail address.'] });
    }
    if (members.filter(({ Status }) => Status === 1).length >= MAX_ACTIVE_MEMBERS) {
      throw invalidForm({ Email: ['Only 3 users can be active at a time.'] });
    }
    const ChildId = request.user.Profile.Id * 100 + members.length + 1;
    members.push({ ...input, ChildId, Status: 1 });
    request.sendEmail(input.Email, `${request.user.Profile.FirstName} invites you to Tiro.`);
    return ChildId;
  }),
  roleRoute('PUT /api/accounts/child', (request) => {
    const { Email, Status } = checkFields(request.body, { Email: is.text, Status: is.number });
    const member = request.user.members.find((each) => each.Email === Email);
    if (!member) throw new HttpError(404, { Message: 'Nobody with this address was invited.' });
    member.Status = Status;
    return '';
  }),

  publicRoute('POST /api/accounts/regtoken', (request) => {
    request.state.pushTokens.push(
      checkFields(request.body, { devicetype: is.number, token: is.text }),
    );
    return '';
  }),
  userRoute('POST /api/accounts/userregtoken', (request) => {
    const input = checkFields(request.body, { devicetype: is.number, token: is.text });
    const { pushTokens } = request.state;
    const existing = pushTokens.find(({ token }) => token === input.token);
    if (existing) existing.user = request.user.Profile.Id;
    else pushTokens.push({ ...input, user: request.user.Profile.Id });
    return '';
  }),
  userRoute('POST /api/accounts/userUnregDeviceToken', (request) => {
    const input = checkFields(request.body, { devicetype: is.number, token: is.text });
    request.state.pushTokens = request.state.pushTokens.filter(
      ({ token }) => token !== input.token,
    );
    return '';
  }),
  // The QR code of an account contains its e-mail address.
  userRoute('POST /api/accounts/qr', (request) => {
    const found =
      typeof request.body === 'string' ? findUser(request.state, request.body) : undefined;
    if (!found) throw new HttpError(404, { Message: 'Nobody has this code.' });
    return found.Profile;
  }),
  roleRoute('POST /users/hub/invite', (request) => {
    const input = checkFields(request.body, {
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
    const user = findUser(request.state, Email) ?? addUser(request.state, Email, name, '');
    const emailText = `${request.user.Profile.FirstName} invites you to a hub of Tiro.`;
    request.sendEmail(NeedParentalConsent ? ParentEmail : Email, emailText);
    return user.Profile.Id;
  }),
];
