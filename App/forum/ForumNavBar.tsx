import { useEffect, useEffectEvent, useState } from 'react';
import { Image, type ImageSourcePropType, StyleSheet } from 'react-native';
import { ActionCreators } from '../shell/store/ActionCreators';
import { useRead, useSend } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { Colors, Images } from '../shell/theme';
import { BackButton, BarButton, MenuButton } from '../widgets/bars/BarButton';
import { NavBar } from '../widgets/bars/NavBar';
import { ForumSearchBar } from './ForumSearchBar';
import type { ForumTab } from './UiForumSlice';

const TABS: Record<ForumTab, { title: string; picture: ImageSourcePropType }> = {
  topic: { title: 'Forum', picture: Images.forum_topic },
  member: { title: 'Member', picture: Images.forum_member },
  message: { title: 'Message', picture: Images.forum_message },
  profile: { title: 'My Activity', picture: Images.forum_user },
};

/** Header of the selected forum tab. The `key` remounts the header when the tab changes, which closes the search. */
export function ForumNavBar() {
  const tab = useRead(StoreSelectors.getUIForumCurrentActiveTab);
  return <TabNavBar key={tab} tab={tab} />;
}

function TabNavBar({ tab }: { tab: ForumTab }) {
  const send = useSend();
  const isTopicSearch = useRead(StoreSelectors.getUIForumIsTopicSearchActivated);
  const [isSearchingInTab, setSearchingInTab] = useState(false);
  const isSearching = tab === 'topic' ? isTopicSearch : isSearchingInTab;

  const openSearch = () => {
    if (tab === 'topic') send(ActionCreators.uiForumSetTopicSearchActivated(true));
    else setSearchingInTab(true);
  };
  const search = (typedText: string) => {
    const text = typedText.trim();
    if (tab === 'member') send(ActionCreators.uiForumSetMemberSearchActivated(text));
    else if (tab === 'message') send(ActionCreators.uiForumSetMessageSearchActivated(text));
    else if (text) send(ActionCreators.forumSearchTopicsListAttempt(text, 'Topics'));
    else send(ActionCreators.forumSearchTopicsListReset());
  };
  const closeSearch = () => {
    setSearchingInTab(false);
    send(ActionCreators.uiForumSetTopicSearchActivated(false));
  };
  const clearSearch = useEffectEvent(() => {
    send(ActionCreators.forumSearchTopicsListReset());
    send(ActionCreators.uiForumSetMemberSearchActivated(null));
    send(ActionCreators.uiForumSetMessageSearchActivated(null));
  });
  // Clear the search text and the results when the search closes, even if it closes because another tab was selected.
  useEffect(() => (isSearching ? () => clearSearch() : undefined), [isSearching]);

  if (isSearching) {
    return (
      <NavBar left={<BackButton onPress={closeSearch} color={Colors.forumThemeBlue} />}>
        <ForumSearchBar onSearch={search} />
      </NavBar>
    );
  }
  return (
    <NavBar
      left={<MenuButton color={Colors.forumThemeBlue} />}
      {...TABS[tab]}
      right={
        tab !== 'profile' && (
          <BarButton label="Search" onPress={openSearch}>
            <Image
              source={Images.forum_search}
              tintColor={Colors.forumThemeBlue}
              style={styles.search}
            />
          </BarButton>
        )
      }
    />
  );
}

const styles = StyleSheet.create({ search: { width: 22, height: 22 } });
