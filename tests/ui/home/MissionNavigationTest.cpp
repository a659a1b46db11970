// The mission board, and where its missions lead.
#include "game/meta/events/LiveEventInfo.h"
#include "tests/ui/home/WholeHome.h"
#include "tests/ui/missions/TestMissions.h"
#include "ui/events/LiveEventScrollItem.h"
#include "ui/missions/MissionItem.h"
#include "ui/missions/RaceListMissionsButton.h"

using namespace engine;
using namespace world;

namespace {

// The constructor opens the home screen, so tests change the player's progress while it is already
// open. They then choose a mission on the board and check which popup, tab or event it leads to.
struct MissionNavigation : WholeHome {
  MissionNavigation() { Open(); }
  void PressMissionsButton() {
    // Inactive::Include: the button is in the race tab, which may be hidden.
    home->object->Get<UI::Home::RaceListMissionsButton>(Scope::Descendants, Inactive::Include)->OpenBoard();
  }
  void OpenBoard() {
    PressMissionsButton();
    // Fails while missions are locked, so tests call UnlockMissions() before they use the board.
    ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Missions); }));
    Play(1);
  }
  void Choose(const char* mission) {  // puts the mission on the board, and presses it
    OpenBoard();
    const auto item = popups->CurrentPopup()->object->Get<UI::Popups::MissionItem>(Scope::Descendants);
    ASSERT_TRUE(item);
    // Replaces whatever mission the item shows, so a test doesn't depend on what the board happens
    // to offer. The data must be set before the press, which acts on it.
    item->SetData(NewMission(mission));
    item->OnPressed();
  }
  bool AwaitCarSelection() {
    return Await([&] { return popups->IsPopupOpen(UIPopupType::Garage_CarsGrid); });
  }
};

}  // namespace

TEST_F(MissionNavigation, TheBoardIsUnlockedByVersusRaces) {
  PressMissionsButton();
  // Nothing should open, so there is no event to wait for; a popup gets a fixed time in which it
  // could appear.
  Play(1);
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Missions));
  UnlockMissions();
  // Needs no expectation after it, as OpenBoard() itself asserts that the board appears.
  OpenBoard();
}

TEST_F(MissionNavigation, AVersusMissionOpensTheCarSelection) {
  UnlockMissions();
  Choose("VersusMission_01");
  EXPECT_TRUE(AwaitCarSelection());
}

TEST_F(MissionNavigation, AMissionAboutUpgradesOpensTheGarage) {
  UnlockMissions();
  Choose("UpgradeMission_01");
  Play(1);
  EXPECT_EQ(SelectedTab(), MainNavModules::Garage);
}

TEST_F(MissionNavigation, AMissionOfAChallengeOpensItsEvent) {
  UnlockMissions();
  Choose("ChallengeMission_29");
  // The event may be selected some time after the press. Until then the search can end without a
  // result, so it is compared with end() before the card is read.
  EXPECT_TRUE(Await([&] {
    const auto cards = home->object->All<LiveEventScrollItem>(Scope::Descendants);
    const auto selected = std::ranges::find_if(cards, &LiveEventScrollItem::IsSelected);
    return selected != cards.end() && (*selected)->LiveEventData()->ID() == "Daily_Distance";
  }));
}

TEST_F(MissionNavigation, ClosingTheBoardDoesNotRepeatAnEarlierChoice) {
  UnlockMissions();
  Choose("VersusMission_01");
  ASSERT_TRUE(AwaitCarSelection());
  CloseAllPopups();
  // The first choice is over and its popups are closed. If the board still remembered that
  // mission, leaving it with the back key would open the car selection again.
  OpenBoard();
  PressEscape();
  Play(1);
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
}
