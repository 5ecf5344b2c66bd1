import { memo, useMemo } from 'react';
import { useWindowDimensions } from 'react-native';
import { HtmlContent } from '../widgets/html/HtmlContent';
import type { StepLinks } from './useStepLinks';

type StepTextProps = {
  content: string;
  fontSize: number;
  color?: string;
  links: StepLinks;
};

/** How much of the window's width a film takes. */
const FILM_SHARE = 0.6;

/** What an educator wrote. It is drawn once, however much is typed below it. */
export const StepText = memo(({ content, fontSize, color = '#000', links }: StepTextProps) => {
  const { width, height } = useWindowDimensions();
  const layout = useMemo(() => ({ width, height, percentage: FILM_SHARE }), [width, height]);
  const style = useMemo(() => ({ fontSize, color }), [fontSize, color]);
  return <HtmlContent content={content} fontStyle={style} onLayoutProps={layout} {...links} />;
});
