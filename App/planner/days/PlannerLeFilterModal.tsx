import { useState } from 'react';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import type { Le } from '../../storage/records';
import { LessonFilterFields } from '../../widgets/fields/LessonFilterFields';
import { NO_FILTER } from '../../widgets/fields/lessonFilter';
import { Dialog } from '../../widgets/layers/Dialog';
import { filterGetters } from './leFilter';

type Props = { isOpen: boolean; onClose: () => void; onLeSelect: (le: Le) => void };

/** Filters the lessons that can be added to an event. The "Filter" button opens the list of the matching lessons. */
export function PlannerLeFilterModal({ isOpen, onClose, onLeSelect }: Props) {
  const send = useSend();
  const lessons = useRead(StoreSelectors.getPlannerLes) ?? [];
  const [filter, setFilter] = useState(NO_FILTER);
  const search = () => {
    onClose();
    send(ActionCreators.navToSelectLeForPlanner(filter, onLeSelect));
  };
  return (
    <Dialog
      isOpen={isOpen}
      onClose={onClose}
      title="Select learning experience"
      buttons={[
        { text: 'Cancel', kind: 'plain', onPress: onClose },
        { text: 'Filter', onPress: search },
      ]}
    >
      <LessonFilterFields
        lessons={lessons}
        getters={filterGetters}
        filter={filter}
        onChange={(change) => setFilter({ ...filter, ...change })}
      />
    </Dialog>
  );
}
