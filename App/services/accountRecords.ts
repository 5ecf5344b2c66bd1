import type { FeatureClaim, User, UserProfile } from '../storage/records';

export type Profile = UserProfile & { Id: number; Email: string };

/** A role of the user in an account. `ExtId` is the role key. */
export type AccountRole = {
  Name: string;
  ASUId?: number;
  ExtId: string;
  ColorCode?: string;
  GroupClaims?: FeatureClaim[];
  UserClaims?: FeatureClaim[];
  IsLastActive?: boolean;
};

export type AccountEntry = {
  AccountId: number;
  SchoolId?: number;
  School?: { Name?: string } | null;
  Account?: {
    CompanyName?: string;
    FirstName?: string;
    LastName?: string;
    AccountType?: number;
  };
  OfflineChat?: boolean;
  Groups?: AccountRole[];
};

export type ChildEntry = {
  ExtId: string;
  ChildFirstName?: string;
  ChildLastName?: string;
  SchoolName?: string;
  SchoolId?: number;
  ChildAccountId?: number;
};

export type ProfileReply = {
  Profile: Profile;
  Accounts?: AccountEntry[];
  Children?: ChildEntry[];
};

/** A user whom the account's owner has invited. */
export type AccountMember = User & {
  ChildId: number | string;
  Email: string;
  /** 2: the account's owner has removed the user. */
  Status?: number;
};

export type Country = { CountryCode: string; CountryName: string };
