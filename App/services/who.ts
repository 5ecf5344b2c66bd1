// Who asks. Both are texts, and the methods of the services take them in different orders: so that neither is taken for the
// other, their types differ. Any other text may stand for them.

export type Token = string & { readonly __is?: 'token' };
export type RoleKey = string & { readonly __is?: 'role key' };
