import type { Flow } from '../shell/flows';
import { openHome } from './Session';

export function* openFirstPage(): Flow {
  yield* openHome();
}
