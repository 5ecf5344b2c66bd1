import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import type { GroupRole } from '../../storage/records';

/** A parent who has not chosen a child yet acts for the first one. */
export function usePresentRole(): GroupRole | undefined {
  const role = useRead(StoreSelectors.getUserCurrentGroupRoleInfo);
  const child = useRead(StoreSelectors.getUserGroupChildExtId);
  const others = useRead(StoreSelectors.getUserGroupRoles);
  if (role?.GroupName !== 'Parent' || role.ChildExtId) return role;
  return others.find(({ ChildExtId }) => ChildExtId && ChildExtId === child) ?? role;
}
