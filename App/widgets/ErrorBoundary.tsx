import { Component, type ReactNode } from 'react';
import { EventLog } from '../shell/store/EventLog';

type Props = {
  /** Rendered instead of the children after an error. `retry` renders the children again. */
  fallback: (retry: () => void) => ReactNode;
  children: () => ReactNode;
  /** The data that the children show. After an error, the children are rendered again when this value changes. */
  resetKey?: unknown;
};

/**
 * Catches errors that are thrown while the children render, so that the rest of the page stays usable. A page whose
 * script cannot be loaded, e.g. offline, throws such an error, too.
 */
export class ErrorBoundary extends Component<Props, { isFailed: boolean }> {
  override state = { isFailed: false };
  static getDerivedStateFromError = () => ({ isFailed: true });
  retry = () => this.setState({ isFailed: false });

  override componentDidUpdate({ resetKey }: Props) {
    if (this.state.isFailed && resetKey !== this.props.resetKey) this.retry();
  }

  override componentDidCatch(error: unknown) {
    EventLog.logError(error);
  }

  override render() {
    const { children, fallback } = this.props;
    return this.state.isFailed ? fallback(this.retry) : children();
  }
}
