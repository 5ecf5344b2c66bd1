import { getDeviceType } from '../platform/device';
import type { UserApi } from '../services/UserApi';
import { ActionCreators } from './ActionCreators';
import { call, type Flow, put } from './flows';

const ANDROID = 1;

/** Whether the services are there; on the way it learns the lowest build that they still serve. */
export function* checkConnectivity(userApi: UserApi): Flow<boolean> {
  try {
    const { ok, data } = yield* call(userApi.hello);
    if (ok && data) {
      const [ios, android] = JSON.parse(data);
      yield* put(
        ActionCreators.appSetMinAllowedVersion(
          getDeviceType() === ANDROID ? android.androidversioncode : ios.iosversioncode,
        ),
      );
    }
    return ok;
  } catch {
    return false;
  }
}
