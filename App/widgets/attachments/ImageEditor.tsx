import { useState } from 'react';
import { Image, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { useEdges } from '../../platform/page/edges';
import { type Drawn, redraw } from '../../platform/page/redraw';
import { Colors, Look } from '../../shell/theme';
import { Icon, type IconName } from '../Icon';
import { DarkPage } from '../layers/DarkPage';
import { Spinner } from '../Spinner';
import { Touch } from '../Touch';
import { textStyles } from '../textStyles';
import { type Crop, CropFrame, WHOLE } from './CropFrame';

type ImageEditorProps = {
  address: string;
  /** The unedited picture, already reduced to the size `within`. */
  first: Drawn;
  /** Maximum size of the preview while editing. */
  within: { width: number; height: number };
  /** Called with the URL of the new picture, or with null if the user cancels. */
  onEnd: (result: string | null) => void;
  onError: (error: unknown) => void;
};

/** Height of the buttons above and below the picture. */
const BARS = 150;

/** Rotates the crop frame together with the picture, so that the same part is kept. */
const turned = ({ x, y, width, height }: Crop, isRight: boolean): Crop => ({
  x: isRight ? 1 - y - height : y,
  y: isRight ? x : 1 - x - width,
  width: height,
  height: width,
});

export function ImageEditor({ address, first, within, onEnd, onError }: ImageEditorProps) {
  const window = useWindowDimensions();
  const [picture, setPicture] = useState(first);
  const [turns, setTurns] = useState(0);
  const [crop, setCrop] = useState(WHOLE);
  const [isBusy, setBusy] = useState(false);

  const { top, bottom } = useEdges();
  const scale = Math.min(
    (window.width - 2 * Look.space.xl) / picture.width,
    (window.height - top - bottom - BARS - 2 * Look.space.xl) / picture.height,
  );
  const size = { width: picture.width * scale, height: picture.height * scale };

  const work = async (task: () => Promise<void>) => {
    setBusy(true);
    await task().catch(onError);
    setBusy(false);
  };
  const turn = (isRight: boolean) => () =>
    void work(async () => {
      const next = (turns + (isRight ? 1 : 3)) % 4;
      setPicture(await redraw(address, { turns: next, within }));
      setTurns(next);
      setCrop((now) => turned(now, isRight));
    });
  const finish = () => void work(async () => onEnd((await redraw(address, { turns, crop })).uri));

  return (
    <DarkPage name="Edit photo" color="#101828">
      <View style={styles.bar}>
        <Tool icon="x" text="Cancel" onPress={() => onEnd(null)} />
        <Tool icon="check" text="Done" onPress={finish} disabled={isBusy} />
      </View>
      <View style={styles.room}>
        <View style={size}>
          <Image source={{ uri: picture.uri }} style={size} role="img" aria-label="The photo" />
          {/* The `key` remounts the frame when the size changes: its handles use the size of their first render. */}
          <CropFrame
            key={`${turns} ${size.width} ${size.height}`}
            crop={crop}
            setCrop={setCrop}
            size={size}
          />
        </View>
        {isBusy && <Spinner size="large" color={Colors.white} />}
      </View>
      <View style={styles.bar}>
        <Tool icon="rotate-ccw" text="Turn left" onPress={turn(false)} disabled={isBusy} />
        <Tool icon="rotate-cw" text="Turn right" onPress={turn(true)} disabled={isBusy} />
      </View>
    </DarkPage>
  );
}

type ToolProps = { icon: IconName; text: string; onPress: () => void; disabled?: boolean };
const Tool = ({ icon, text, ...props }: ToolProps) => (
  <Touch {...props} style={styles.tool}>
    <Icon name={icon} size={20} color={Colors.white} />
    <Text style={styles.text}>{text}</Text>
  </Touch>
);

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', justifyContent: 'space-around', paddingVertical: Look.space.m },
  room: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  tool: {
    flexDirection: 'row',
    gap: Look.space.s,
    paddingHorizontal: Look.space.l,
    borderRadius: 22,
  },
  text: { ...textStyles.strong, color: Colors.white },
});
