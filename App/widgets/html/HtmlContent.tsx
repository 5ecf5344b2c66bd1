import { memo } from 'react';
import type { TextStyle } from 'react-native';
import type { EquationRecord } from '../../storage/records';
import { lazyWithRetry } from '../lazyWithRetry';
import type { LinkHandlers } from './links';

/** Size of the window. `percentage` limits the width of videos: it is a fraction of the window's width, e.g. 0.8. */
export type MediaLayout = { width: number; height: number; percentage?: number };

export type HtmlContentProps = LinkHandlers & {
  /** HTML from any source: unsafe parts are removed before it is rendered. */
  content: string | null | undefined;
  fontStyle?: Pick<TextStyle, 'fontSize' | 'color'>;
  /** Tags to remove together with their content, in addition to those that are always removed. */
  ignoredTags?: readonly string[];
  onLayoutProps?: MediaLayout;
  /** Called when the user presses an equation in the text. Without it, equations can't be pressed. */
  onWirisView?: (
    equation: Pick<EquationRecord, 'EquationSVG' | 'EquationAccessibilityText'>,
  ) => void;
};

const HtmlView = lazyWithRetry(
  () => import('./HtmlView').then((file) => file.HtmlView),
  // No spinner while loading: a page can have many short texts, and would jump if each of them had one.
  () => null,
);

/** Shows HTML that was written by users, with its pictures, videos, sounds and documents. */
export const HtmlContent = memo((props: HtmlContentProps) => (
  // The `key` remounts the view for another text: updating the elements of a long text would take the browser minutes.
  <HtmlView key={props.content} {...props} />
));
