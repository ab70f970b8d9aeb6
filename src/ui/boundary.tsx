import { Component, type ComponentChildren } from 'preact';
import { platform } from '../platform/platform';

interface BoundaryProps {
  /** Names what is inside, for the crash report. */
  readonly place: string;
  readonly children: ComponentChildren;
  /** Shown while the inside can't be. */
  instead(): ComponentChildren;
}

/** Keeps what breaks inside from breaking its neighbours. New content gets a new chance. */
export class Boundary extends Component<BoundaryProps, { broken: ComponentChildren }> {
  override state = { broken: undefined as ComponentChildren };

  override componentDidCatch(error: unknown) {
    platform.crashReports.report(error, this.props.place);
    this.setState({ broken: this.props.children });
  }

  override render({ children, instead }: BoundaryProps) {
    return this.state.broken !== undefined && this.state.broken === children ? instead() : children;
  }
}
