/** Returns the device's position. Asks the user for permission if necessary, and throws if the user refuses it. */
export async function getCurrentPosition() {
  const { getCurrentPositionAsync, requestForegroundPermissionsAsync } = await import(
    'expo-location'
  );
  const { granted } = await requestForegroundPermissionsAsync();
  if (!granted) throw new Error('Tiro may not ask for the position');
  const { coords } = await getCurrentPositionAsync();
  return { lat: coords.latitude, lng: coords.longitude };
}
