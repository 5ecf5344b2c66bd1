import { ImageManipulator, SaveFormat } from 'expo-image-manipulator';
import { launchImageLibraryAsync } from 'expo-image-picker';

export type Photo = { uri: string; type: string; name: string };

const SIDE = 800;

/** A square picture of a moderate size, or nothing when the user turns back. */
export async function pickPhoto(): Promise<Photo | null> {
  const { assets } = await launchImageLibraryAsync({
    mediaTypes: ['images'],
    // Phones let the user choose the square; a browser has no editor, there it is the middle.
    allowsEditing: true,
    aspect: [1, 1],
    quality: 0.8,
  });
  const [picked] = assets ?? [];
  if (!picked) return null;
  const { width, height } = picked;
  const side = Math.min(width, height);
  const photo = ImageManipulator.manipulate(picked.uri).crop({
    originX: (width - side) / 2,
    originY: (height - side) / 2,
    width: side,
    height: side,
  });
  if (side > SIDE) photo.resize({ width: SIDE });
  const drawn = await photo.renderAsync();
  const { uri } = await drawn.saveAsync({ format: SaveFormat.JPEG, compress: 0.8 });
  return { uri, type: 'image/jpeg', name: 'profile.jpg' };
}
