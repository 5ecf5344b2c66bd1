import { Component, type ReactNode } from 'react';
import { EventLog } from '../shell/store/EventLog';

type Props = {
  /** Shown in place of what broke; `again` draws that anew. */
  fallback: (again: () => void) => ReactNode;
  children: () => ReactNode;
  /** What is drawn: when something else takes its place, that is tried. */
  subject?: unknown;
};

/** What breaks while it is drawn, or whose script cannot be had without a network, leaves everything else standing. */
export class ErrorBoundary extends Component<Props, { isFailed: boolean }> {
  override state = { isFailed: false };
  static getDerivedStateFromError = () => ({ isFailed: true });
  again = () => this.setState({ isFailed: false });

  override componentDidUpdate({ subject }: Props) {
    if (this.state.isFailed && subject !== this.props.subject) this.again();
  }

  override componentDidCatch(error: unknown) {
    EventLog.logError(error);
  }

  override render() {
    const { children, fallback } = this.props;
    return this.state.isFailed ? fallback(this.again) : children();
  }
}
