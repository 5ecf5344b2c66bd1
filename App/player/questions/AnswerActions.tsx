import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { openLink } from '../../platform/openLink';
import { EventLog } from '../../shell/store/EventLog';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Colors, Look } from '../../shell/theme';
import { Icon, type IconName } from '../../widgets/Icon';
import { Touch } from '../../widgets/Touch';
import { JournalToggle } from './JournalToggle';
import { Tooltip } from './Tooltip';

type AnswerActionsProps = {
  isEditAllowed: boolean;
  isAttaching: boolean;
  onAttach: () => void;
  /** Undefined as long as the learner may not see the sample answer. */
  onToggleSample?: () => void;
  isSampleShown: boolean;
  onShare: () => void;
  isSharing: boolean;
  /**
   * Opens an encyclopedia article about the text that is selected in the answer; undefined if the account can't use it.
   */
  encyclopedia?: { getSelectedText: () => string; onOpen: () => void };
  createsJournalEntry: boolean;
  onToggleJournal: () => void;
};

const ARTICLE_URL = 'https://en.wikipedia.org/wiki/';

export function AnswerActions(props: AnswerActionsProps) {
  const { isEditAllowed, isAttaching, onToggleSample, encyclopedia } = props;
  const isGuest = useRead(StoreSelectors.getAuthGuestStatus);
  const windowWidth = useWindowDimensions().width;
  // The card has a maximum width, so the size of the buttons is limited, too.
  const width = Math.min(windowWidth, Look.width.read);
  const size = (windowWidth > 600 ? 0.09 : 0.12) * width - 8;
  const cannotAttach = isAttaching || !isEditAllowed;
  return (
    <View style={styles.row}>
      <RoundButton
        icon="paperclip"
        label="Attach"
        size={size}
        disabled={cannotAttach}
        isGrey={!isEditAllowed}
        onPress={props.onAttach}
      />
      {onToggleSample && (
        <RoundButton
          icon="eye"
          label="Sample answer"
          size={size}
          isOn={props.isSampleShown}
          onPress={onToggleSample}
        />
      )}
      <RoundButton
        icon="share-2"
        label="Share"
        size={size}
        isOn={props.isSharing}
        onPress={props.onShare}
      />
      {encyclopedia && (
        <RoundButton
          icon="globe"
          label="Encyclopedia"
          size={size}
          onPress={() => {
            encyclopedia.onOpen();
            // Open the page directly in the press handler: browsers block pages that are opened later.
            openLink(ARTICLE_URL + encodeURIComponent(encyclopedia.getSelectedText())).catch(
              EventLog.logError,
            );
          }}
        />
      )}
      <View style={styles.journal}>
        <JournalToggle
          visible={!isGuest}
          isOn={props.createsJournalEntry}
          onToggle={props.onToggleJournal}
          onColor="#39B54A"
          offColor="#999999"
          size={(windowWidth > 600 ? 0.09 : 0.13) * width}
          disabled={cannotAttach}
        />
      </View>
    </View>
  );
}

type RoundButtonProps = {
  icon: IconName;
  label: string;
  size: number;
  isOn?: boolean;
  isGrey?: boolean;
  disabled?: boolean;
  onPress: () => void;
};

const RoundButton = ({
  icon,
  label,
  size,
  isOn,
  isGrey = false,
  disabled = false,
  onPress,
}: RoundButtonProps) => (
  <Touch
    aria-label={label}
    aria-pressed={isOn}
    disabled={disabled}
    onPress={onPress}
    style={styles.button}
  >
    {({ isPressed, isHovered }) => (
      <>
        {isHovered && <Tooltip text={label} />}
        <View
          style={[
            styles.round,
            { width: size, height: size, borderRadius: size / 2 },
            (isPressed || isHovered) && { backgroundColor: Look.tintBlue },
            isOn && { backgroundColor: Colors.blue },
            isGrey && styles.grey,
          ]}
        >
          <Icon
            name={icon}
            size={Math.max(20, size / 2)}
            color={isOn ? Colors.white : isGrey ? '#8f98a8' : Colors.blue}
          />
        </View>
      </>
    )}
  </Touch>
);

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: Look.space.xs,
    marginTop: Look.space.s,
    marginHorizontal: -2,
  },
  button: { borderRadius: 99 },
  round: {
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderColor: '#1F419B',
    backgroundColor: Colors.white,
  },
  grey: { backgroundColor: '#e5dede', borderColor: '#8f98a8' },
  journal: { marginLeft: 'auto' },
});
