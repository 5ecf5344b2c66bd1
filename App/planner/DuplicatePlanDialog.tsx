import { useState } from 'react';
import { ToastHelper } from '../shell/store/ToastHelper';
import { usePendingRequest } from '../shell/store/usePendingRequest';
import { FormTextInput } from '../widgets/fields/FormTextInput';
import { Dialog } from '../widgets/layers/Dialog';

const MAX_NAME_LENGTH = 100;

type Props = { isOpen: boolean; onClosed: () => void; duplicatePlan: (name: string) => void };

export function DuplicatePlanDialog({ isOpen, onClosed, duplicatePlan }: Props) {
  const [name, setName] = useState('');
  const close = () => {
    setName('');
    onClosed();
  };
  usePendingRequest('PLANNER_DUPLICATE_PLAN_ATTEMPT', (problem) => {
    if (!problem) close();
  });
  const create = () => {
    if (!name) return ToastHelper.showError('Please enter a new plan name');
    duplicatePlan(name);
  };
  return (
    <Dialog
      isOpen={isOpen}
      onClose={close}
      title="Enter new duplicate plan name"
      buttons={[
        { text: 'Cancel', kind: 'plain', onPress: close },
        { text: 'Create', onPress: create },
      ]}
    >
      <FormTextInput
        autoFocus
        maxLength={MAX_NAME_LENGTH}
        value={name}
        onChangeText={setName}
        onSubmitEditing={create}
        aria-label="Name"
      />
    </Dialog>
  );
}
