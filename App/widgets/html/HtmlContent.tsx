import { lazy, memo, Suspense } from 'react';
import type { TextStyle } from 'react-native';
import type { EquationRecord } from '../../storage/records';
import { PageSpinner } from '../Spinner';
import type { LinkHandlers } from './links';

/** The window's size; a `percentage` makes films that much of its width. */
export type MediaLayout = { width: number; height: number; percentage?: number };

export type HtmlContentProps = LinkHandlers & {
  /** HTML, from whomever it may come. */
  content: string | null | undefined;
  isOnline?: boolean;
  /** Size and colour of the text. */
  fontStyle?: Pick<TextStyle, 'fontSize' | 'color'>;
  /** Elements that are left out here, beside those that always are. */
  ignoredTags?: readonly string[];
  onLayoutProps?: MediaLayout;
  /** Opens an equation that stands in the text as a picture. */
  onWirisView?: (
    equation: Pick<EquationRecord, 'EquationSVG' | 'EquationAccessibilityText'>,
  ) => void;
};

const HtmlView = lazy(() => import('./HtmlView').then((file) => ({ default: file.HtmlView })));

/** What educators and other people wrote, with their pictures, films, sounds and documents. */
export const HtmlContent = memo((props: HtmlContentProps) => (
  <Suspense fallback={<PageSpinner />}>
    <HtmlView {...props} />
  </Suspense>
));
