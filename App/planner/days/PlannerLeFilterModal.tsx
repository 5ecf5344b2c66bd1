import { useState } from 'react';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import type { Le } from '../../storage/records';
import { Choice } from '../../widgets/fields/Choice';
import { Dialog } from '../../widgets/layers/Dialog';
import { type LeFilter, NO_FILTER, valuesOf } from './leFilter';

const FIELDS = [
  ['country', 'COUNTRY', 'Select a country'],
  ['city', 'CITY', 'Select a city'],
  ['subject', 'SUBJECT', 'Select a subject'],
  ['schoolLevel', 'SCHOOL LEVEL', 'Select school level'],
  ['syllabus', 'SYLLABUS', 'Select syllabus'],
] as const;

/** Stands for no wish; a field without a choice shows what it is for. */
const NONE = 'None';

type Props = { isOpen: boolean; onClose: () => void; onLeSelect: (le: Le) => void };

/** What kind of lesson the event is to open; the list of lessons follows. */
export function PlannerLeFilterModal({ isOpen, onClose, onLeSelect }: Props) {
  const send = useSend();
  const lessons = useRead(StoreSelectors.getPlannerLes) ?? [];
  const [filter, setFilter] = useState<LeFilter>(NO_FILTER);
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
      {FIELDS.map(([field, label, placeholder]) => (
        <Choice
          key={field}
          label={label}
          placeholder={placeholder}
          options={[NONE, ...valuesOf(lessons, field)].map((value) => ({ value, text: value }))}
          value={filter[field]}
          onChange={(value) => setFilter({ ...filter, [field]: value === NONE ? '' : value })}
        />
      ))}
    </Dialog>
  );
}
