// Two types, so that TypeScript reports an error when a token and a role key are swapped: the API methods expect them
// in different orders. Any plain string can be used for both.

export type Token = string & { readonly __is?: 'token' };
export type RoleKey = string & { readonly __is?: 'role key' };
