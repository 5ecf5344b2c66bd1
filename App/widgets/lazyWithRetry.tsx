import { type ComponentType, useEffect, useState } from 'react';
import { EmptyPage } from './EmptyPage';
import { PageSpinner } from './Spinner';

/**
 * Like React's `lazy`: loads the component's script when it is first rendered. If that fails, e.g. offline, only this
 * component is replaced, by a message with a "Try again" button. The rest of the page keeps working.
 */
export function lazyWithRetry<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
  Fallback: ComponentType = PageSpinner,
) {
  let loaded: ComponentType<Props> | undefined;
  return function LazyComponent(props: Props) {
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
      <Fallback />
    );
  };
}
