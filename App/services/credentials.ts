// Two types for strings, so that TypeScript reports an error if a token and a role key are swapped: the API methods
// expect them in different orders. A plain string is accepted for both.

export type Token = string & { readonly __is?: 'token' };
export type RoleKey = string & { readonly __is?: 'role key' };
