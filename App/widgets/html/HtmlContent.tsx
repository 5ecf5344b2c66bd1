import { memo } from 'react';
import type { TextStyle } from 'react-native';
import type { EquationRecord } from '../../storage/records';
import { loadedLater } from '../loadedLater';
import type { LinkHandlers } from './links';

/** The window's size; a `percentage` makes films that much of its width. */
export type MediaLayout = { width: number; height: number; percentage?: number };

export type HtmlContentProps = LinkHandlers & {
  /** HTML, from whomever it may come. */
  content: string | null | undefined;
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

const HtmlView = loadedLater(
  () => import('./HtmlView').then((file) => file.HtmlView),
  // Texts are often short and many: a spinner for each would make the page jump.
  () => null,
);

/** What educators and other people wrote, with their pictures, films, sounds and documents. */
export const HtmlContent = memo((props: HtmlContentProps) => (
  // Another text is another page: to turn a long one into it would take the browser minutes.
  <HtmlView key={props.content} {...props} />
));
