/** Asks the user for the permission if it wasn't granted yet. Throws if the user refuses it. */
export async function getCurrentPosition() {
  const { getCurrentPositionAsync, requestForegroundPermissionsAsync } = await import(
    'expo-location'
  );
  const { granted } = await requestForegroundPermissionsAsync();
  if (!granted) throw new Error('Tiro may not ask for the position');
  const { coords } = await getCurrentPositionAsync();
  return { lat: coords.latitude, lng: coords.longitude };
}
