import { type ComponentRef, useRef, useState } from 'react';
import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native';
import { ActionCreators } from '../shell/store/ActionCreators';
import { useSend } from '../shell/store/hooks';
import { Colors } from '../shell/theme';
import { BarButton } from '../widgets/bars/BarButton';
import { Icon } from '../widgets/Icon';
import { Layer } from '../widgets/layers/Layer';

/**
 * Opens a menu to change the text size. The menu stays open after a press, so that the user can see the new size in the
 * text and press again.
 */
export function FontSizeControl() {
  const send = useSend();
  const buttonRef = useRef<ComponentRef<typeof View>>(null);
  const window = useWindowDimensions();
  const [menuPosition, setMenuPosition] = useState<{ top: number; right: number }>();
  const open = () =>
    buttonRef.current?.measureInWindow((x, y, width, height) =>
      setMenuPosition({ top: y + height, right: window.width - x - width }),
    );
  const close = () => setMenuPosition(undefined);
  return (
    <View ref={buttonRef}>
      <BarButton label="Text size" onPress={open}>
        <Icon name="a-large-small" size={25} color={Colors.blue} />
      </BarButton>
      <Layer isOpen={!!menuPosition} placement="full" onClose={close}>
        <Pressable style={StyleSheet.absoluteFill} onPress={close} tabIndex={-1} aria-hidden />
        <View style={[styles.box, menuPosition]}>
          <BarButton
            label="Smaller text"
            onPress={() => send(ActionCreators.uiLeDecreaseFontSize())}
          >
            <Icon name="a-arrow-down" size={26} color={Colors.blue} />
          </BarButton>
          <BarButton
            label="Larger text"
            onPress={() => send(ActionCreators.uiLeIncreaseFontSize())}
          >
            <Icon name="a-arrow-up" size={26} color={Colors.blue} />
          </BarButton>
        </View>
      </Layer>
    </View>
  );
}

const styles = StyleSheet.create({
  box: {
    position: 'absolute',
    width: 120,
    height: 55,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-around',
    borderWidth: 1,
    borderColor: Colors.textDark,
    backgroundColor: Colors.white,
  },
});
