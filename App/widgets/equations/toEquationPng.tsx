import { View } from 'react-native';
import { closeLayer, openLayer } from '../layers/layers';
import { Spinner } from '../Spinner';
import PngDrawer from './PngDrawer';

/** Converts an equation's `EquationSVG` to a PNG data URL, for other apps, which often cannot show an SVG. */
export const toEquationPng = (picture: string) =>
  new Promise<string>((resolve, reject) => {
    const end = (png: string) => {
      closeLayer(id);
      if (png) resolve(png);
      else reject(new Error('The equation could not be drawn'));
    };
    const id = openLayer({
      placement: 'middle',
      onClose: () => end(''),
      content: (
        <View>
          <Spinner size="large" />
          <PngDrawer
            svgUrl={picture}
            onDrawn={async (png) => end(png)}
            dom={{ style: { width: 1, height: 1 } }}
          />
        </View>
      ),
    });
  });
