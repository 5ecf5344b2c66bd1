import { type ComponentType, useEffect, useState } from 'react';
import { EmptyPage } from './EmptyPage';
import { PageSpinner } from './Spinner';

/**
 * A component that is fetched when it is first drawn. Where that fails it says so and can try again, so that a large
 * part that is missing offline does not take the page with it.
 */
export function loadedLater<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
  Waiting: ComponentType = PageSpinner,
) {
  let loaded: ComponentType<Props> | undefined;
  return function Later(props: Props) {
    const [state, setState] = useState<'loading' | 'ready' | 'failed'>(
      loaded ? 'ready' : 'loading',
    );
    useEffect(() => {
      if (state !== 'loading') return;
      load().then(
        (component) => {
          loaded = component;
          setState('ready');
        },
        () => setState('failed'),
      );
    }, [state]);
    if (loaded) {
      const Loaded = loaded;
      return <Loaded {...props} />;
    }
    return state === 'failed' ? (
      <EmptyPage text="This could not be loaded." isFailed onRetry={() => setState('loading')} />
    ) : (
      <Waiting />
    );
  };
}
