import { useState } from 'react';
import { ActionCreators } from '../shell/store/ActionCreators';
import { useRead, useSend } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { RadioButton } from '../widgets/fields/RadioButton';
import { Dialog } from '../widgets/layers/Dialog';

export function PlanFilterModal() {
  const send = useSend();
  const { showFilterModal: isOpen, showOnlyMyPlans } = useRead(StoreSelectors.getUiPlanFilters);
  /** The selection before "Apply" is pressed; undefined until the user changes it. */
  const [selected, setSelected] = useState<boolean>();
  const isOnlyMine = selected ?? showOnlyMyPlans;
  const close = () => {
    setSelected(undefined);
    send(ActionCreators.uiPlanSetShowFilterModal(false));
  };
  const apply = () => {
    setSelected(undefined);
    send(ActionCreators.uiPlanSetFilter({ showOnlyMyPlans: isOnlyMine, showFilterModal: false }));
  };
  return (
    <Dialog
      isOpen={isOpen}
      onClose={close}
      aria-label="Filter"
      buttons={[
        { text: 'Cancel', kind: 'plain', onPress: close },
        { text: 'Apply', onPress: apply },
      ]}
    >
      <RadioButton
        label="Show only my plans"
        selected={isOnlyMine}
        onPress={() => setSelected(true)}
      />
      <RadioButton
        label="Show all plans"
        selected={!isOnlyMine}
        onPress={() => setSelected(false)}
      />
    </Dialog>
  );
}
