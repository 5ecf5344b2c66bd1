import { useState } from 'react';
import { Image, ScrollView, StyleSheet, View } from 'react-native';
import { Images, Look } from '../../shell/theme';
import { Button } from '../../widgets/Button';
import { FormTextInput } from '../../widgets/fields/FormTextInput';
import { LoadingButton } from '../../widgets/LoadingButton';
import { ListTitle } from '../list/ListTitle';
import { MAX_FOLDER_NAME_LENGTH } from './folderNames';

type RenameFolderFormProps = {
  folderName: string;
  isBusy: boolean;
  onCancel: () => void;
  onRename: (name: string) => void;
};

export function RenameFolderForm({
  folderName,
  isBusy,
  onCancel,
  onRename,
}: RenameFolderFormProps) {
  const [name, setName] = useState(folderName);
  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      automaticallyAdjustKeyboardInsets
      contentContainerStyle={styles.form}
    >
      <ListTitle picture={Images.libraryFolderEditIcon} title="Rename" />
      <FormTextInput
        placeholder="Type folder name"
        value={name}
        onChangeText={setName}
        onSubmitEditing={() => onRename(name)}
        autoFocus
        autoCapitalize="words"
        autoCorrect={false}
        maxLength={MAX_FOLDER_NAME_LENGTH}
      />
      <Image source={Images.libraryRenameFolderImage} resizeMode="contain" style={styles.picture} />
      <View style={styles.buttons}>
        <Button text="Cancel" kind="plain" onPress={onCancel} style={styles.button} />
        <View style={styles.button}>
          <LoadingButton
            text="Save"
            allCaps={false}
            loading={isBusy}
            onPress={() => onRename(name)}
          />
        </View>
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  form: { ...Look.column.form, padding: Look.space.l, gap: Look.space.s },
  picture: { alignSelf: 'center', width: 240, height: 180 },
  buttons: { flexDirection: 'row', gap: Look.space.s },
  button: { flex: 1 },
});
