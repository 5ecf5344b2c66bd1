import { View } from 'react-native';
import { closeLayer, openLayer } from '../layers/layers';
import { Spinner } from '../Spinner';
import PngConverter from './PngConverter';

/** Converts an equation's `EquationSVG` to a PNG data URL, for other apps, which often cannot show an SVG. */
export const toEquationPng = (svgUrl: string) =>
  new Promise<string>((resolve, reject) => {
    const closeWithResult = (png: string) => {
      closeLayer(id);
      if (png) resolve(png);
      else reject(new Error('The equation could not be drawn'));
    };
    const id = openLayer({
      placement: 'middle',
      onClose: () => closeWithResult(''),
      content: (
        <View>
          <Spinner size="large" />
          <PngConverter
            svgUrl={svgUrl}
            onConverted={async (png) => closeWithResult(png)}
            dom={{ style: { width: 1, height: 1 } }}
          />
        </View>
      ),
    });
  });
