import { useState } from 'react';
import { Image, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { useScreenInsets } from '../../platform/page/screenInsets';
import { type TransformedImage, transformImage } from '../../platform/page/transformImage';
import { Colors, Look } from '../../shell/theme';
import { Icon, type IconName } from '../Icon';
import { DarkPage } from '../layers/DarkPage';
import { Spinner } from '../Spinner';
import { Touch } from '../Touch';
import { textStyles } from '../textStyles';
import { type Crop, CropFrame, UNCROPPED } from './CropFrame';

type ImageEditorProps = {
  url: string;
  /** The unedited picture, already reduced to `maxPreviewSize`. */
  initialPicture: TransformedImage;
  maxPreviewSize: { width: number; height: number };
  /** Called with the URL of the new picture, or with null if the user cancels. */
  onEnd: (result: string | null) => void;
  onError: (error: unknown) => void;
};

/** Total height of the buttons above and below the picture. */
const BUTTONS_HEIGHT = 150;

/** Rotates the crop frame together with the picture, so that the same part is kept. */
const rotateCrop = ({ x, y, width, height }: Crop, isClockwise: boolean): Crop => ({
  x: isClockwise ? 1 - y - height : y,
  y: isClockwise ? x : 1 - x - width,
  width: height,
  height: width,
});

export function ImageEditor({
  url,
  initialPicture,
  maxPreviewSize,
  onEnd,
  onError,
}: ImageEditorProps) {
  const window = useWindowDimensions();
  const [picture, setPicture] = useState(initialPicture);
  const [quarterTurns, setQuarterTurns] = useState(0);
  const [crop, setCrop] = useState(UNCROPPED);
  const [isBusy, setBusy] = useState(false);

  const { top, bottom } = useScreenInsets();
  const scale = Math.min(
    (window.width - 2 * Look.space.xl) / picture.width,
    (window.height - top - bottom - BUTTONS_HEIGHT - 2 * Look.space.xl) / picture.height,
  );
  const size = { width: picture.width * scale, height: picture.height * scale };

  const runWhileBusy = async (task: () => Promise<void>) => {
    setBusy(true);
    await task().catch(onError);
    setBusy(false);
  };
  const rotate = (isClockwise: boolean) => () =>
    void runWhileBusy(async () => {
      const nextTurns = (quarterTurns + (isClockwise ? 1 : 3)) % 4;
      setPicture(await transformImage(url, { quarterTurns: nextTurns, maxSize: maxPreviewSize }));
      setQuarterTurns(nextTurns);
      setCrop((current) => rotateCrop(current, isClockwise));
    });
  const finish = () =>
    void runWhileBusy(async () =>
      onEnd((await transformImage(url, { quarterTurns: quarterTurns, crop })).uri),
    );

  return (
    <DarkPage name="Edit photo" color="#101828">
      <View style={styles.bar}>
        <ToolButton icon="x" text="Cancel" onPress={() => onEnd(null)} />
        <ToolButton icon="check" text="Done" onPress={finish} disabled={isBusy} />
      </View>
      <View style={styles.pictureArea}>
        <View style={size}>
          <Image source={{ uri: picture.uri }} style={size} role="img" aria-label="The photo" />
          {/* The `key` remounts the frame when the size changes: its handles use the size of their first render. */}
          <CropFrame
            key={`${quarterTurns} ${size.width} ${size.height}`}
            crop={crop}
            setCrop={setCrop}
            size={size}
          />
        </View>
        {isBusy && <Spinner size="large" color={Colors.white} />}
      </View>
      <View style={styles.bar}>
        <ToolButton icon="rotate-ccw" text="Turn left" onPress={rotate(false)} disabled={isBusy} />
        <ToolButton icon="rotate-cw" text="Turn right" onPress={rotate(true)} disabled={isBusy} />
      </View>
    </DarkPage>
  );
}

type ToolButtonProps = { icon: IconName; text: string; onPress: () => void; disabled?: boolean };
const ToolButton = ({ icon, text, ...props }: ToolButtonProps) => (
  <Touch {...props} style={styles.tool}>
    <Icon name={icon} size={20} color={Colors.white} />
    <Text style={styles.text}>{text}</Text>
  </Touch>
);

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', justifyContent: 'space-around', paddingVertical: Look.space.m },
  pictureArea: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  tool: {
    flexDirection: 'row',
    gap: Look.space.s,
    paddingHorizontal: Look.space.l,
    borderRadius: 22,
  },
  text: { ...textStyles.strong, color: Colors.white },
});
